#include "sdk/core/persistence/state_loader_with_migration.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

int StateLoaderWithMigration::GetVersionFromFile(SdkRuntime& sdk) const {
  const std::string bytes = sdk.files.Read(versionFilePath).value_or("");
  uint32_t version = 0;
  for (int i = 3; i >= 0 && bytes.size() >= 4; --i) version = version << 8 | static_cast<uint8_t>(bytes[i]);
  return static_cast<int>(version);
}

void StateLoaderWithMigration::SaveLastFileVersion(SdkRuntime& sdk) const {
  std::string bytes;
  for (int i = 0; i < 4; ++i) bytes += static_cast<char>(actualVersion >> 8 * i);
  if (!versionFilePath.empty() && !sdk.files.Write({{versionFilePath, bytes}})) {
    QVDebug::AppFlow.LogError("{0}:: Can't save state version to \"{1}\". {2}",
                              {name, versionFilePath, LastRefusal().message()});
  }
}

FileLoadingResult StateLoaderWithMigration::Load(SdkRuntime& sdk, PersistenceManager& file, const std::string& typeName,
                                                 const std::function<FileLoadingResult()>& loadLatestVersion,
                                                 const std::function<bool()>& saveDefaultValue) const {
  const int version = GetVersionFromFile(sdk);
  if (version == actualVersion) return loadLatestVersion();

  // A kill may have come between the document and its version, or have damaged that: no release writes such a number.
  const bool mayBeActual = version < actualVersion || version > 255;
  const auto document = mayBeActual ? file.Peek() : std::nullopt;
  const FileLoadingResult result =
      document && isActual(*document) ? FileLoadingResult() : Migrate(file, version, typeName);
  if (!result) file.KeepAside();
  // As long as the old document is on the disk, the version file must say so.
  if (result || saveDefaultValue()) SaveLastFileVersion(sdk);
  return result ? loadLatestVersion() : result;
}

FileLoadingResult StateLoaderWithMigration::Migrate(PersistenceManager& file, int version,
                                                    const std::string& typeName) const {
  while (version != actualVersion) {
    const auto step = std::ranges::find(migrationExecutors, version, &MigrationStep::MigrateFromVersion);
    if (step == migrationExecutors.end()) {
      return {FileLoadingResultEnum::ParsingFailed,
              Compose("Migrator for \"{0}\" version  of \"{1}\" is not exists", {std::to_string(version), typeName})};
    }
    try {
      if (FileLoadingResult result = step->Migrate(file); !result) return result;
    } catch (const std::exception& error) {
      QVDebug::LowLevel.LogError("{0}:: State migration failed, use default value. {1}", {name, log::TextOf(error)});
      return {FileLoadingResultEnum::ParsingFailed, error.what()};
    }
    version = step->MigrateToVersion;
  }
  return {};
}

}  // namespace lumora
