#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/ordered_map.h"
#include "engine/draw/texture.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "ui/asset_bundles/asset_bundles_storage.h"

// Documents may name a sprite of an atlas, "icons:heart", whose bundle nobody has loaded. It is fetched at that moment.
namespace lumora {

// Which bundle holds which atlas.
struct IAssetBundleSpriteAtlasesInfoProvider : Interface {
  virtual std::vector<AssetBundleSpriteAtlasInfo> GetAvailableSpriteAtlases() = 0;
};
struct AssetBundleSpriteAtlasesInfoProvider : IAssetBundleSpriteAtlasesInfoProvider {
  static constexpr const char* ASSET_BUNDLE_SPRITES_INFORMATION_RESOURCE_PATH = "AssetBundleSpriteAtlasesInformation";
  std::shared_ptr<World> world;
  void Inject(Injector& needs) { needs(world); }
  std::vector<AssetBundleSpriteAtlasInfo> GetAvailableSpriteAtlases() override;
};

// One atlas and the bundle that it comes from.
struct SpriteAtlasWithBundle {
  std::string tag;
  std::shared_ptr<AssetBundleAccessor> bundle;
  std::shared_ptr<SpriteAtlas> spriteAtlas;  // null until somebody needs it

  std::shared_ptr<SpriteAtlas> GetSpriteAtlas();  // null when the bundle has none
  void UnloadSpriteAtlas();  // what shows its sprites shows nothing from then on; unused in this game
};

struct ISpriteAtlasProvider : Interface {
  virtual std::shared_ptr<SpriteAtlas> GetSpriteAtlas(const std::string& tag) = 0;  // null when there is none
  virtual void Initialize() = 0;
};
class AssetBundleSpriteAtlasProvider : public ISpriteAtlasProvider {
 public:
  void Inject(Injector& needs);
  void Initialize() override;
  std::shared_ptr<SpriteAtlas> GetSpriteAtlas(const std::string& tag) override;

 private:
  std::shared_ptr<IAssetBundlesStorage> assetBundlesStorage;
  std::shared_ptr<IAssetBundleSpriteAtlasesInfoProvider> infoProvider;
  OrderedMap<std::string, SpriteAtlasWithBundle> atlasBundles;
};

// Answers the engine.
class DetachedSpriteAtlasResolver : public IInitializable {
 public:
  void Inject(Injector& needs);
  void Initialize() override;

 private:
  std::shared_ptr<World> world;
  std::shared_ptr<ISpriteAtlasProvider> spriteAtlasProvider;
  Subscription answering;
};

}  // namespace lumora
