/*
 * Enters the engine's own classes and its sound loaders into the tables of an Assets, by which
 * documents and files are read later.
 */
#include "engine/content.h"

#include "engine/assets.h"
#include "engine/bundle_lists.h"
#include "engine/media.h"
#include "engine/texts.h"

namespace lumora {

void AddEngineContent(Assets& assets) {
  ClassTable& classes = assets.classes;
  classes.Add<AssetBundlesInformation>();
  classes.Add<AssetBundleSpriteAtlasesInformation>();
  classes.Add<TextTable>();

  classes.Add<AudioSource>();
  classes.Add<MixerSnapshot>();
  // Both endings share one loader, which makes a single clip of each file.
  for (const char* ending : {".ogg", ".wav"})
    assets.RegisterLoader(ending, [](const AssetFile& file) -> std::vector<std::shared_ptr<Asset>> {
      return {AudioClip::Decode(file.bytes)};
    });
}

}  // namespace lumora
