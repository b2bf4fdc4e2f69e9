/*
 * Fills the table of facts about the machine and keeps the game's small values in a JSON file. A
 * new Device has everything in memory; KeepDataIn puts a store, crash reports and notifications in
 * place that write below one folder. The store gathers changes in memory until Save writes them,
 * at the latest in its destructor. Download hands an address to the connected web or reads a file,
 * and answers through the callback.
 */
#include "engine/device/device.h"

#include <cstdlib>

#include "base/files.h"
#include "base/guid.h"
#include "base/log.h"
#include "base/saved_json.h"
#include "engine/device/android_bridge.h"
#include "engine/device/crash_reports.h"
#include "engine/device/notification_service.h"
#include "engine/device/social_network.h"
#include "engine/objects/world.h"

namespace lumora {

KeyValueStore::KeyValueStore(std::filesystem::path from) : file(std::move(from)) {
  ReadSavedJson(file, file.string() + ".broken", [this](const Json& saved) {
    // This comes before the assignment, so after a throw the values are still the empty object
    // they began as.
    saved.Members();  // throws for anything but an object
    values = saved;
  });
}

KeyValueStore::~KeyValueStore() { Save(); }

std::string KeyValueStore::GetText(std::string_view key, std::string fallback) const {
  const Json* value = values.Find(key);
  return value && value->IsText() ? value->Text() : fallback;
}

int64_t KeyValueStore::GetInt(std::string_view key, int64_t fallback) const {
  const Json* value = values.Find(key);
  try {
    return value ? value->Int64() : fallback;
  } catch (const JsonError&) {
    return fallback;
  }
}

void KeyValueStore::SetText(std::string_view key, std::string text) { Set(key, Json(std::move(text))); }
void KeyValueStore::SetInt(std::string_view key, int64_t number) { Set(key, Json(number)); }

void KeyValueStore::Set(std::string_view key, Json value) {
  Json& now = values[key];
  // An equal value does not count as a change, so the next Save need not write the file.
  if (now == value) return;
  now = std::move(value);
  changed = true;
}

// The |= keeps a change that is still unsaved when there was nothing to remove.
void KeyValueStore::Delete(std::string_view key) { changed |= values.Remove(key); }

void KeyValueStore::Save() {
  if (!changed || file.empty()) return;
  // After a failed write the store still counts as changed, so the next Save, or the destructor,
  // tries again.
  changed = !aroundWrite(file, [this] { return WriteSyncedFile(file, values.Write(true)); });
  if (changed) log::Error("Cannot write " + file.string());
}

Device::Device()
    : android(std::make_shared<AndroidBridge>()),
      store(std::make_shared<KeyValueStore>()),
      crashReports(std::make_shared<CrashReports>()),
      notifications(std::make_shared<KeptNotifications>()),
      socialNetwork(std::make_shared<SocialNetwork>()) {
  // Both functions share this string, so that one reads what the other wrote.
  const auto clipboard = std::make_shared<std::string>();
  writeClipboard = [clipboard](const std::string& text) { *clipboard = text; };
  readClipboard = [clipboard] { return *clipboard; };
  // "de_DE.UTF-8"; "C" and "POSIX" name no language.
  for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(name);
    // The first variable that is not empty decides, even if it names no language: with LC_ALL "C"
    // and LANG "de_DE.UTF-8" the language stays "en".
    if (!value || !*value) continue;
    const std::string_view locale = value;
    if (locale.size() == 2 || (locale.size() > 2 && locale[2] == '_')) language = locale.substr(0, 2);
    break;
  }
}

Device& Device::Current() {
  static Device current;
  return current;
}

std::string Device::UniqueId() {
  constexpr std::string_view Key = "DeviceUniqueId";
  if (store->GetText(Key).empty()) {
    store->SetText(Key, Guid::New().Text());
    // Saved at once, or a program that is killed would have another id in its next run.
    store->Save();
  }
  return store->GetText(Key);
}

void Device::KeepDataIn(const std::filesystem::path& folder) {
  persistentData = folder / FilesFolder;
  std::error_code error;
  std::filesystem::create_directories(persistentData, error);
  if (error) log::Error("Cannot make the folder " + persistentData.string() + ": " + error.message());
  // Nothing moves over from the services replaced here: an id made before, or keys set for the
  // crash reports, stay behind with the old ones. So call this before they are used.
  store = std::make_shared<KeyValueStore>(folder / "store.json");
  crashReports = std::make_shared<CrashReportFiles>(folder / "crash_reports");
  notifications = std::make_shared<KeptNotifications>(folder / "notifications.json");
}

std::filesystem::path Device::DefaultDataFolder() {
  // An empty variable counts as missing. With only HOME set to "/home/me" the result is
  // "/home/me/.local/share/lumora"; without both it lies in the folder for temporary files.
  const char* data = std::getenv("XDG_DATA_HOME");
  if (data && *data) return std::filesystem::path(data) / "lumora";
  const char* home = std::getenv("HOME");
  return (home && *home ? std::filesystem::path(home) / ".local/share" : std::filesystem::temp_directory_path()) /
         "lumora";
}

std::filesystem::path Device::FindShippedFiles() {
  std::error_code error;
  const std::filesystem::path program = std::filesystem::read_symlink("/proc/self/exe", error);
  // For "/work/build/bin/game" this tries "/work/build/content" and then
  // "/work/build/bin/content".
  for (const auto& folder : {program.parent_path().parent_path(), program.parent_path()})
    if (std::filesystem::is_directory(folder / "content", error)) return folder / "content";
  return {};
}

void Download(World& world, const std::string& address, std::function<void(WebAnswer)> done) {
  constexpr std::string_view FileScheme = "file://";
  const bool isFile = address.starts_with(FileScheme);
  // An address without "://" is a path.
  if (!isFile && address.find("://") != address.npos) {
    if (IWeb* web = Device::Current().web.get()) return web->Get(address, std::move(done));
    return world.Post([done = std::move(done)] { done({"", "there is no connection"}); });
  }
  world.Post([path = isFile ? address.substr(FileScheme.size()) : address, done = std::move(done)] {
    auto content = ReadFile(path);
    const std::string error = content ? "" : "cannot read " + path;
    done({std::move(content).value_or(""), error});
  });
}

}  // namespace lumora
