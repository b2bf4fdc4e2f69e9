#pragma once
#include <cstdint>
#include <filesystem>
#include <optional>

#include "sdk/core/settings/content_settings.h"

// Live content comes in bundles: a manifest, a document and files. A bundle is staged: downloaded into a "preparing"
// folder, where it waits until its owner applies it. Its files then go to the file store, and the folder becomes
// "current".
namespace lumora {

class SdkRuntime;

// Where one kind of bundles lies on the device. The configuration is its folder; the others have one in it for each id.
struct BundleFolders {
  using Path = std::filesystem::path;

  BundleFolders(const SdkRuntime& sdk, FileSource source);
  FileSource source;
  Path preparing, current, downloaderState;

  Path Preparing(int64_t id) const { return Of(preparing, id); }
  Path Current(int64_t id) const { return Of(current, id); }
  static std::optional<int64_t> IdOf(const Path& folder);

 private:
  Path Of(const Path& kind, int64_t id) const;
};

}  // namespace lumora
