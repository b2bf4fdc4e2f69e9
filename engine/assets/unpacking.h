#pragma once
#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/zip.h"
#include "engine/assets/assets.h"

namespace lumora {

inline constexpr std::string_view DocumentEnding = ".json";

// One file of a bundle on its way through another thread, which makes a whole asset of it. Where that takes more than
// the file, it reads the document.
struct AssetBundle::Unpacking : std::enable_shared_from_this<Unpacking> {
  // Somebody who waits for all that an asset needs.
  class Preparation;

  Unpacking(AssetBundle& bundle, Entry& entry, std::string asset);

  // The work is done by the thread that asks first; others wait for it. Nothing when the file is broken: loading it
  // will tell what is wrong.
  const std::vector<std::shared_ptr<Asset>>& Made() { return Work(), made; }
  std::optional<Json> TakeDocument() { return Work(), std::exchange(document, {}); }

  // All else is for the main thread.
  void Tell(Preparation& whenFinished);

 private:
  void Work(std::optional<std::string> bytes = {});  // of the file, if they have been read
  void Adopt();                                      // hands over what was made
  void Finish();

  const std::shared_ptr<AssetBundle> bundle;
  Entry* const entry;  // holds as long as the bundle is alive
  const std::string asset, file;
  const std::shared_ptr<const ZipReader> archive;
  std::vector<std::shared_ptr<Preparation>> waiting;
  bool isHurried = false;  // it goes before what nobody waits for
  std::atomic<bool> isWantedWhole = false;

  std::once_flag worked;
  std::vector<std::shared_ptr<Asset>> made;
  std::optional<Json> document;
  std::vector<std::string> texts;  // of the document, each once
};

}  // namespace lumora
