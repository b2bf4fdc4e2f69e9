#include "ui/sprite_atlases/sprite_atlases.h"

#include "base/zembla_logger.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

void LogAtlasError(const std::string& text, const std::string& tag) {
  ZemblaLogger::LogError(text + " for tag \"" + tag + "\".");
}

}  // namespace

std::vector<AssetBundleSpriteAtlasInfo> AssetBundleSpriteAtlasesInfoProvider::GetAvailableSpriteAtlases() {
  const auto list =
      world->Use<Assets>().Load<AssetBundleSpriteAtlasesInformation>(ASSET_BUNDLE_SPRITES_INFORMATION_RESOURCE_PATH);
  return list ? list->SpriteAtlasAssetBundles : std::vector<AssetBundleSpriteAtlasInfo>();
}

std::shared_ptr<SpriteAtlas> SpriteAtlasWithBundle::GetSpriteAtlas() {
  if (spriteAtlas) return spriteAtlas;
  if (const BundlePointer loaded = bundle->LoadAssetBundle()) spriteAtlas = loaded->Load<SpriteAtlas>(tag);
  if (!spriteAtlas) LogAtlasError("SpriteAtlasWithBundle:: Can't load sprite atlas from asset bundle", tag);
  return spriteAtlas;
}

void SpriteAtlasWithBundle::UnloadSpriteAtlas() {
  spriteAtlas = nullptr;
  bundle->Unload(true);
}

void AssetBundleSpriteAtlasProvider::Inject(Injector& needs) {
  needs(assetBundlesStorage, "Local");
  needs(infoProvider);
}

void AssetBundleSpriteAtlasProvider::Initialize() {
  for (const AssetBundleSpriteAtlasInfo& info : infoProvider->GetAvailableSpriteAtlases())
    if (auto bundle = assetBundlesStorage->GetAssetBundleAccessor(info.AssetBundlePath))
      atlasBundles[info.SpriteAtlasTag] = {info.SpriteAtlasTag, std::move(bundle), nullptr};
}

std::shared_ptr<SpriteAtlas> AssetBundleSpriteAtlasProvider::GetSpriteAtlas(const std::string& tag) {
  if (SpriteAtlasWithBundle* const atlas = atlasBundles.Find(tag)) return atlas->GetSpriteAtlas();
  LogAtlasError("SpriteAtlasWithBundle:: Can't find asset bundle", tag);
  return nullptr;
}

void DetachedSpriteAtlasResolver::Inject(Injector& needs) {
  needs(world);
  needs(spriteAtlasProvider);
}

void DetachedSpriteAtlasResolver::Initialize() {
  spriteAtlasProvider->Initialize();
  answering = world->Use<Assets>().atlasRequested.On([this](const std::string& tag, const auto& answer) {
    if (auto atlas = spriteAtlasProvider->GetSpriteAtlas(tag)) return answer(std::move(atlas));
    LogAtlasError("DetachedSpriteAtlasResolver:: Can't find asset bundle", tag);
  });
}

}  // namespace lumora
