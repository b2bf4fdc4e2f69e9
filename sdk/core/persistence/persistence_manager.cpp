#include "sdk/core/persistence/persistence_manager.h"

#include <algorithm>

#include "base/log.h"
#include "base/text.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/persistence/cryptography.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

namespace fs = std::filesystem;

struct DiskFailures {
  Event<std::exception_ptr> WriteOnDiskFailed;
};

bool IsOnDisk(const fs::path& path) {
  std::error_code error;
  return fs::exists(path, error);
}

Cryptography CipherOf(const General::Settings& settings) {
  return {settings.Keys.CryptographySalt, settings.Keys.CryptographyVector};
}

// A second name for the file: it needs no room on a full disk, and keeps the content when the first is replaced.
void KeepUnreadable(SdkRuntime& sdk, const fs::path& path, bool remove) {
  if (!sdk.files.Has(path)) return;
  sdk.files.BringHome();
  std::error_code error;
  fs::path aside;
  int number = 0;
  do aside = path.string() + ".unreadable." + std::to_string(++number);
  while (IsOnDisk(aside) && !fs::equivalent(path, aside, error));
  error.clear();
  if (!IsOnDisk(aside)) fs::create_hard_link(path, aside, error);
  if (error)
    fs::rename(path, aside, error);
  else if (remove)
    fs::remove(path, error);
}

}  // namespace

Event<std::exception_ptr>& PersistenceManager::WriteOnDiskFailed(SdkRuntime& sdk) {
  return sdk.Use<DiskFailures>().WriteOnDiskFailed;
}

const JsonSerializer& PersistenceManager::Serializer() const {
  return file.SerializeTypes ? PersistenceTypeDependentJsonSerializer : PersistenceJsonSerializer;
}

// Documents of other versions may lack members of this one, or have more. One without any is another state's.
void PersistenceManager::CheckKind(const Json& document, const FieldContent& state) {
  if (!state.layout) return;
  bool isStrange = false;
  for (const Json::Member& member : document.Members()) {
    if (member.key == "Version" || member.key == "$type") continue;  // many have these
    const auto isMember = [&](const Layout::Field& field) { return EqualsIgnoreCase(field.name, member.key); };
    if (std::ranges::any_of(state.layout->fields, isMember)) return;
    isStrange = true;
  }
  if (isStrange) throw std::runtime_error("It holds another kind of state.");
}

std::optional<SavedFiles::Change> PersistenceManager::Prepare(const FieldType& type, const void* state,
                                                              const std::string& typeName) const {
  SavedFiles::Change change{file.DataPath, "", file.BackupPath};
  if (file.DataPath.empty()) return change;
  std::string& text = *change.text;
  try {
    text = Serializer().Serialize(type, state);
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError(
        "PersistenceManager:: Can't serialize type \"{0}\".\nError: \"{1}\"\nStack trace: \"{2}\"",
        {typeName, error.what(), log::StackTrace()});
    return {};
  }
  try {
    if (file.IsEncrypted) text = CipherOf(sdk.Settings()).Encrypt(text, sdk.Settings().General.AppIdString);
    return change;
  } catch (const std::exception& error) {
    QVDebug::AppFlow.LogError("PersistenceManager:: Can't encrypt \"{0}\".\nError: \"{1}\"\nStack trace: \"{2}\"",
                              {file.DataPath.filename(), error.what(), log::StackTrace()});
    return {};
  }
}

bool PersistenceManager::Write(SdkRuntime& sdk, const std::vector<SavedFiles::Change>& texts) {
  if (sdk.files.Write(texts)) return true;
  const std::system_error refusal(LastRefusal());
  for (const SavedFiles::Change& change : texts)
    QVDebug::AppFlow.LogError(
        "PersistenceManager:: Can't write all text to file \"{0}\".\nException: \"{1}\"\nStack trace: \"{2}\"",
        {change.file.filename(), refusal.what(), log::StackTrace()});
  SafeCallback::Fire(WriteOnDiskFailed(sdk), std::make_exception_ptr(refusal));
  return false;
}

FileLoadingResult PersistenceManager::Load(const Take& take, const std::string& typeName, FileLoading how) {
  const FileLoadingResult result = Read(file.DataPath, take, typeName);
  if (result) return result;
  KeepUnreadable(sdk, file.DataPath, how.removeOnParsingFail);

  std::string error = result.ErrorMessage;
  if (sdk.files.Has(file.BackupPath)) {
    const FileLoadingResult backup = Read(file.BackupPath, take, typeName);
    if (backup) {
      QVDebug::AppFlow.LogWarning("PersistenceManager:: The backup of \"{0}\" steps in. {1}",
                                  {file.DataPath.filename(), error});
      return backup;
    }
    KeepUnreadable(sdk, file.DataPath, true);
    KeepUnreadable(sdk, file.BackupPath, false);
    error += "\nBackup restoring also failed:\n" + backup.ErrorMessage;
  }
  if (how.logError && !error.empty()) QVDebug::AppFlow.LogError("PersistenceManager:: " + error);
  return result;
}

FileLoadingResult PersistenceManager::Read(const fs::path& path, const Take& take, const std::string& typeName) const {
  if (!sdk.files.Has(path)) return {FileLoadingResultEnum::FileNotExists};
  const auto failed = [](std::string_view format, std::initializer_list<std::string> arguments) {
    return FileLoadingResult{FileLoadingResultEnum::ParsingFailed, Compose(format, arguments)};
  };
  const std::string name = path.filename();

  auto text = sdk.files.Read(path);
  if (!text) return failed("Can't ready all text from file \"{0}\"\nException: \"{1}\"", {name, "It cannot be opened"});
  if (text->starts_with("\xEF\xBB\xBF")) text->erase(0, 3);
  try {
    if (file.IsEncrypted) text = CipherOf(sdk.Settings()).Decrypt(*text, sdk.Settings().General.AppIdString);
  } catch (const std::exception& error) {
    return failed("Can't decrypt text from file \"{0}\"\nError message: \"{1}\".", {name, error.what()});
  }
  try {
    const Json document = Json::Parse(*text);
    if (document.IsNull()) throw std::runtime_error("Object is null.");
    take(document);
    return {};
  } catch (const std::exception& error) {
    return failed("Can't deserialize text from file \"{0}\" to type \"{1}\".\nError message: \"{2}\"",
                  {name, typeName, error.what()});
  }
}

std::optional<Json> PersistenceManager::Peek() const {
  std::optional<Json> found;
  Read(
      file.DataPath, [&](const Json& document) { found = document; }, "");
  return found;
}

void PersistenceManager::Delete() { sdk.files.Remove(file.DataPath); }

void PersistenceManager::KeepAside() { KeepUnreadable(sdk, file.DataPath, false); }

}  // namespace lumora
