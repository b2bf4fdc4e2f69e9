#pragma once
#include <filesystem>
#include <functional>
#include <string>
#include <vector>

#include "sdk/core/persistence/persistence_manager.h"

namespace lumora {

// Rewrites a state file from one layout to a later one.
struct MigrationStep {
  int MigrateFromVersion, MigrateToVersion;
  std::function<FileLoadingResult(PersistenceManager& file)> Migrate;

  // The usual step: reads the file as an Old, and writes what `convert` makes of that.
  template <class Old, class Convert>
  static MigrationStep Converting(int from, int to, Convert convert) {
    return {from, to, [convert](PersistenceManager& file) {
              Old old{};
              const FileLoadingResult result = file.Load(old, {.removeOnParsingFail = false, .logError = false});
              if (result && !file.Save(convert(old))) throw std::runtime_error("The new state cannot be written.");
              return result;
            }};
  }
};

// Loads a state whose layout has changed between releases; a file of four bytes beside it tells which one it has. What
// cannot be brought up to date is kept aside, and the default takes its place.
struct StateLoaderWithMigration {
  std::string name;  // for the log
  std::filesystem::path versionFilePath;
  std::vector<MigrationStep> migrationExecutors;
  int actualVersion;
  // Knows a document of the actual layout by its looks, for the version file may be older, or damaged.
  std::function<bool(const Json& document)> isActual;

  // Give the state its default first.
  template <class T>
  FileLoadingResult Load(SdkRuntime& sdk, PersistenceManager& file, T& state) const {
    return Load(
        sdk, file, TypeName<T>(), [&] { return file.Load(state); }, [&] { return file.Save(state); });
  }
  int GetVersionFromFile(SdkRuntime& sdk) const;
  void SaveLastFileVersion(SdkRuntime& sdk) const;

 private:
  FileLoadingResult Load(SdkRuntime& sdk, PersistenceManager& file, const std::string& typeName,
                         const std::function<FileLoadingResult()>& loadLatestVersion,
                         const std::function<bool()>& saveDefaultValue) const;
  FileLoadingResult Migrate(PersistenceManager& file, int version, const std::string& typeName) const;
};

}  // namespace lumora
