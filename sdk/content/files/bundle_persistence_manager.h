#pragma once
#include <exception>
#include <filesystem>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/core/persistence/persistence_manager.h"

namespace lumora {

// All that bundles and the file store do to the disk. Each change is one step, which a kill cannot cut in half, but for
// the removal of a folder. Nothing here throws: failures are logged.
class BundlePersistenceManager {
 public:
  using Path = std::filesystem::path;

  explicit BundlePersistenceManager(SdkRuntime& sdk) : sdk(sdk) {}
  static Event<std::exception_ptr>& WriteOnDiskFailed(SdkRuntime& sdk);

  // With a key, "NAME.json" is kept encrypted as "NAME.json.enc"; where both are there, that is the one that is read.
  bool Save(const Path& path, std::string_view bytes, std::string_view key = {}) const;
  FileLoadingResult Load(const Path& path, std::string& bytes, std::string_view key = {}) const;

  bool Duplicate(const Path& from, const Path& to) const;  // where the system allows it, both names share the bytes
  bool Move(const Path& from, const Path& to) const;       // replaces a file, but no folder
  void Remove(const Path& path) const;                     // a file or a folder, if it is there

  static bool Exists(const Path& path);
  static std::vector<Path> Entries(const Path& folder);  // sorted; none without the folder

 private:
  bool Report(const Path& path, std::error_code error) const;

  SdkRuntime& sdk;
};

}  // namespace lumora
