#include "sdk/content/files/bundle_persistence_manager.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "sdk/content/files/file_exceptions.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/persistence/cryptography.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

struct BundleWriteFailures : Event<std::exception_ptr> {};

Cryptography BundleCipher(const KeySettings& keys) { return {keys.CryptographySalt, keys.CryptographyVector}; }

}  // namespace

Event<std::exception_ptr>& BundlePersistenceManager::WriteOnDiskFailed(SdkRuntime& sdk) {
  return sdk.Use<BundleWriteFailures>();
}

bool BundlePersistenceManager::Save(const Path& path, std::string_view bytes, std::string_view key) const {
  if (!key.empty() && path.extension() == ".json")
    return Save(path.string() + ".enc", BundleCipher(sdk.Settings().Keys).EncryptBytes(bytes, key));
  if (std::error_code error; std::filesystem::create_directories(path.parent_path(), error), error) {
    QVDebug::Bundles.LogError(
        "PersistenceManager:: Can't create directory \"{0}\" for \"{1}\".\nError: \"{2}\"\nStack trace: \"{3}\"",
        {path.parent_path(), path.filename(), error.message(), log::StackTrace()});
    return false;
  }
  return sdk.setup.aroundWrite(path, [&] { return SaveFile(path, bytes); }) || Report(path, LastRefusal());
}

FileLoadingResult BundlePersistenceManager::Load(const Path& path, std::string& bytes, std::string_view key) const {
  const Path encrypted = path.string() + ".enc";
  const bool isEncrypted = path.extension() == ".json" && Exists(encrypted);
  if (!isEncrypted && !Exists(path)) return {FileLoadingResultEnum::FileNotExists};
  try {
    std::optional<std::string> read = ReadFile(isEncrypted ? encrypted : path);
    if (!read) throw IOException("It cannot be read.");
    bytes = isEncrypted && !key.empty() ? BundleCipher(sdk.Settings().Keys).DecryptBytes(*read, key) : std::move(*read);
    return {};
  } catch (const std::exception& error) {
    return {FileLoadingResultEnum::ParsingFailed,
            Compose("Fail loading from disk state (bytes) from \"{0}\"\nError message: \"{1}\"",
                    {path.filename(), error.what()})};
  }
}

bool BundlePersistenceManager::Duplicate(const Path& from, const Path& to) const {
  const Path fresh = to.parent_path().string() + ".new";  // beside the folder, where no file of it can have the name
  std::error_code error;
  std::filesystem::remove(fresh, error);
  std::filesystem::create_hard_link(from, fresh, error);
  if (error) std::filesystem::copy_file(from, fresh, error);
  const bool isDone = error ? Report(to, error) : Move(fresh, to);
  Remove(fresh);  // a move between two names of one file leaves both
  return isDone;
}

bool BundlePersistenceManager::Move(const Path& from, const Path& to) const {
  std::error_code toldByTheMove;
  std::filesystem::create_directories(to.parent_path(), toldByTheMove);
  return sdk.setup.moveFile(from, to) || Report(to, LastRefusal());
}

void BundlePersistenceManager::Remove(const Path& path) const {
  if (Exists(path) && !sdk.setup.removeFile(path))
    QVDebug::Bundles.LogWarning("PersistenceManager:: Can't delete \"{0}\".", {path.filename()});
}

bool BundlePersistenceManager::Exists(const Path& path) {
  std::error_code error;
  return std::filesystem::exists(path, error);
}

std::vector<std::filesystem::path> BundlePersistenceManager::Entries(const Path& folder) {
  std::vector<Path> entries;
  std::error_code error;
  for (std::filesystem::directory_iterator at(folder, error), end; at != end; at.increment(error))
    entries.push_back(*at);
  std::ranges::sort(entries);
  return entries;
}

bool BundlePersistenceManager::Report(const Path& path, std::error_code error) const {
  QVDebug::Bundles.LogError("PersistenceManager:: Can't save \"{0}\".\nError: \"{1}\"\nStack trace: \"{2}\"",
                            {path.filename(), error.message(), log::StackTrace()});
  SafeCallback::Fire(WriteOnDiskFailed(sdk), std::make_exception_ptr(IOException(error.message())));
  return false;
}

}  // namespace lumora
