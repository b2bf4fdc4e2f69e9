#pragma once
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "base/zip.h"
#include "engine/assets/assets.h"

namespace lumora {

// One file of a bundle on its way through another thread.
struct AssetBundle::Unpacking {
  // Somebody who waits for several files.
  struct Preparation {
    size_t left;
    std::function<void()> done;
    std::vector<std::shared_ptr<Asset>> kept{};  // each is there at once for who cannot wait for the others
  };

  Unpacking(std::shared_ptr<AssetBundle> bundle, std::shared_ptr<const ZipReader> archive, Entry& entry,
            std::string asset, AssetLoader load)
      : bundle(std::move(bundle)),
        entry(&entry),
        asset(std::move(asset)),
        archive(std::move(archive)),
        file(entry.file),
        load(std::move(load)) {}

  // Unpacks on the thread that asks first; others wait for it. Nothing when the file is broken: loading it will tell
  // what is wrong.
  const std::vector<std::shared_ptr<Asset>>& Made() {
    std::call_once(isMade, [this] {
      const TemplateSources none{bundle->assets.classes, {}, {}};  // it looks at nothing but the bytes
      try {
        if (const auto bytes = archive->Read(file)) made = load({asset, *bytes, nullptr, none, bundle->assets.world});
      } catch (const std::exception&) {
      }
    });
    return made;
  }
  void Finish();  // on the main thread

  const std::shared_ptr<AssetBundle> bundle;
  Entry* const entry;  // holds as long as the bundle is alive
  const std::string asset;
  std::vector<std::shared_ptr<Preparation>> waiting;

 private:
  const std::shared_ptr<const ZipReader> archive;
  const std::string file;
  const AssetLoader load;
  std::once_flag isMade;
  std::vector<std::shared_ptr<Asset>> made;
};

}  // namespace lumora
