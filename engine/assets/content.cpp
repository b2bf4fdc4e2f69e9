/*
 * Registers the classes and loaders that content documents and files are read with, then opens the
 * built-in resources and hands the first of them to the world's services. A loader is found by a
 * file's ending, such as ".png", or by the class that a document names, such as "Mesh".
 * Registration has to come before opening, because loading looks everything up here. Loaders
 * marked FileOnly can also run on pool threads, so they must work from the file alone.
 */
#include "engine/assets/content.h"

#include <thread>

#include "engine/animation/animator.h"
#include "engine/assets/assets.h"
#include "engine/assets/bundle_lists.h"
#include "engine/assets/texts.h"
#include "engine/device/device.h"
#include "engine/draw/draw.h"
#include "engine/geometry/collider.h"
#include "engine/geometry/spline.h"
#include "engine/graphs/graph_asset.h"
#include "engine/navigation/navigation.h"
#include "engine/objects/own_fields.h"
#include "engine/objects/world.h"
#include "engine/rigs/rig_player.h"
#include "engine/sound/media.h"
#include "engine/tiles/tile_map.h"
#include "engine/video/video.h"
#include "engine/widgets/widgets.h"

namespace lumora {
namespace {

using Made = std::vector<std::shared_ptr<Asset>>;

// The texture comes first and its sprite second. Unpacking::Adopt pairs two makings of the same
// file by position, so this order must stay the same every time.
Made PictureOf(std::shared_ptr<Texture> texture) { return {texture, std::make_shared<Sprite>(texture)}; }

// For large documents that name no other asset: other threads may read them.
template <class T>
Made ReadAlone(const AssetFile& file) {
  // Unpacking::Work comes here only by the class read from a parsed document, so it has a document
  // to pass.
  const auto asset = std::make_shared<T>();
  FieldReader reader;
  ReadOwnFields(LayoutOf<T>(), static_cast<Described*>(asset.get()), *file.document, reader, {"class"});
  return {asset};
}

}  // namespace

void AddEngineContent(Assets& assets) {
  AddDrawClasses(assets.classes);
  assets.RegisterLoader("Mesh", ReadAlone<Mesh>, LoaderUses::FileOnly);
  // Here file.read is handed over uncalled, so the mesh can fetch its bytes later; sounds do the
  // same. Fonts, videos and plain texts call it at once.
  assets.RegisterLoader(".mesh", [](const AssetFile& file) -> Made { return {Mesh::ReadLater(file.read)}; });
  // Other threads unpack pictures ahead of time. Those that nobody sees need not be unpacked at all.
  const auto readPicture = [mainThread = std::this_thread::get_id()](const AssetFile& file) {
    // A texture still in use is given out again with a new sprite, which spares a second decoding.
    for (const auto& asset : file.inUse)
      if (auto texture = std::dynamic_pointer_cast<Texture>(asset)) return PictureOf(std::move(texture));
    // The id was taken when the loader was registered, so AddEngineContent has to run on the main
    // thread. Pixels are unpacked at once only on another thread, and only when the picture may
    // not wait.
    const bool isAhead = std::this_thread::get_id() != mainThread && !file.mayWait;
    auto texture = Texture::DecodeLater(file.read, file.head);
    if (isAhead) texture->Unpack();
    return PictureOf(std::move(texture));
  };
  for (const char* ending : {".png", ".jpg"}) assets.RegisterLoader(ending, readPicture, LoaderUses::FileOnly);
  for (const char* ending : {".ttf", ".otf"})
    assets.RegisterLoader(ending, [](const AssetFile& file) -> Made { return {Font::Decode(file.read())}; });

  AddUiClasses(assets.classes);
  AddAnimatorClasses(assets.classes);
  AddAnimatorLoaders(assets);
  AddColliderClasses(assets.classes);

  assets.classes.Add<Rig>();
  assets.classes.Add<RigPlayer>();
  assets.classes.Add<RigRenderer>();

  assets.classes.Add<TileGrid>();
  assets.classes.Add<TileMap>();
  assets.classes.Add<TileMapRenderer>();
  assets.classes.Add<Spline>();
  AddGraphContent(assets);
  assets.classes.Add<NavSurface>();
  assets.classes.Add<NavObstacle>();
  assets.classes.Add<NavLink>();

  assets.classes.Add<AudioSource>();
  assets.classes.Add<MixerSnapshot>();
  for (const char* ending : {".ogg", ".wav"})
    assets.RegisterLoader(ending, [](const AssetFile& file) -> Made { return {AudioClip::DecodeLater(file.read)}; });

  assets.classes.Add<VideoPlayer>();
  assets.RegisterLoader(".ogv", [](const AssetFile& file) -> Made { return {VideoClip::Decode(file.read())}; });

  assets.RegisterLoader(".txt",
                        [](const AssetFile& file) -> Made { return {std::make_shared<TextAsset>(file.read())}; });
  assets.classes.Add<TextTable>();
  assets.classes.Add<AssetBundlesInformation>();
  assets.classes.Add<AssetBundleSpriteAtlasesInformation>();
}

bool OpenContent(World& world, const std::filesystem::path& folder) {
  Assets& assets = world.Use<Assets>();
  if (!assets.OpenResources(folder / "resources")) return false;
  world.Use<Ui>().defaultFont = assets.Load<Font>("fonts/Quicksand-Bold");
  if (const auto layers = assets.Load<SortingLayers>("SortingLayers")) SortingLayer::Define(layers->backToFront);
  // The tables go in before the language is chosen, since FollowSystem picks among those present
  // and otherwise falls back to the first.
  Texts& texts = world.Use<Texts>();
  for (const auto& table : assets.LoadAll<TextTable>("languages")) texts.Add(*table);
  texts.FollowSystem(Device::Current().language);
  return true;
}

}  // namespace lumora
