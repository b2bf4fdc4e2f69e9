#pragma once
#include <cstdint>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/date_time.h"
#include "base/files.h"
#include "base/json.h"

// What the machine knows and keeps for the game.
namespace lumora {

class AndroidBridge;
class CrashReports;
class NotificationService;
class SocialNetwork;
class World;

// Texts and numbers under names, in one JSON file that outlives the program.
class KeyValueStore {
 public:
  KeyValueStore() = default;  // in memory only
  // A file that cannot be read is kept aside under another name.
  explicit KeyValueStore(std::filesystem::path file);
  ~KeyValueStore();  // saves
  KeyValueStore(const KeyValueStore&) = delete;

  bool Has(std::string_view key) const { return values.Find(key) != nullptr; }
  // The fallback also stands for an entry of the other kind.
  std::string GetText(std::string_view key, std::string fallback = "") const;
  int64_t GetInt(std::string_view key, int64_t fallback = 0) const;
  void SetText(std::string_view key, std::string text);
  void SetInt(std::string_view key, int64_t number);
  void Delete(std::string_view key);
  void Save();  // otherwise the file is written when the store ends
  AroundWrite aroundWrite = JustWrite;

 private:
  void Set(std::string_view key, Json value);

  std::filesystem::path file;
  Json values = Json::Object();
  bool changed = false;
};

enum class Platform { Linux, Windows, MacOS, Android, Iphone, WebGL };
enum class Reachability { None, Carrier, LocalNetwork };

struct WebAnswer {
  std::string body;
  std::string error;  // empty when all is well
};

// The way to other machines. The program connects one; without it there is no network.
class IWeb {
 public:
  virtual ~IWeb() = default;
  // Calls back once, on the main thread, after this call has returned.
  virtual void Get(const std::string& address, std::function<void(WebAnswer)> done) = 0;
};

struct AdvertisingId {
  std::string id;
  bool isTrackingEnabled = false;
  std::string error;  // empty when all is well
};

// One table of facts for the whole program. The program fills it when it starts, tests put in what they need:
//
//   const DateTime now = Device::Current().utcNow();
struct Device {
  Platform platform = Platform::Linux;
  std::string productName = "Lumora";
  std::string version = "1.0.0";
  std::string language = "en";  // the system's, as ISO 639-1 says it

  // --- the machine
  std::string model = "PC", operatingSystem = "Linux";
  int memoryMegabytes = 0, processorCount = 1, processorMegahertz = 0;  // 0: not known
  float screenDensity = 96;                                             // dots per inch; the window measures it
  void ReadMachine();                                                   // the real one's facts, but for the screen
  // Made at the first asking, and saved in the store at once: each data folder is a device of its own.
  std::string UniqueId();

  // --- what only phones have. False: there is no advertising id here; else it calls back later, on the main thread.
  std::function<bool(std::function<void(const AdvertisingId&)>)> requestAdvertisingId = [](auto) { return false; };
  std::shared_ptr<AndroidBridge> android;

  std::filesystem::path persistentData;  // the game's files; must exist
  std::filesystem::path shippedFiles;    // the built content, read only

  std::function<DateTime()> utcNow = DateTime::UtcNow;  // the clock that the player can set; asked from any thread
  DateTime LocalNow() const { return utcNow().ToLocal(); }
  // What the player's clock will show then. Added to LocalNow, the time would be an hour wrong when clocks change.
  DateTime LocalTimeIn(TimeSpan delay) const { return (utcNow() + delay).ToLocal(); }
  std::function<Reachability()> reachability = [] { return Reachability::LocalNetwork; };
  std::function<void(const std::string&)> writeClipboard;
  std::function<std::string()> readClipboard;

  std::function<void()> whenGameHasEnded;  // and writes no file any more; called once

  std::shared_ptr<KeyValueStore> store;
  std::shared_ptr<IWeb> web;
  std::shared_ptr<CrashReports> crashReports;          // never null
  std::shared_ptr<NotificationService> notifications;  // never null
  std::shared_ptr<SocialNetwork> socialNetwork;        // never null

  // Everything in memory, the clipboard too, and the language of the environment.
  Device();

  static Device& Current();

  // Keeps data below this folder from now on: the store, the crash reports and the notifications beside the game's
  // files, so that they survive when those are cleared. A program claims the folder first (claimed_folder.h).
  static constexpr const char* FilesFolder = "files";
  void KeepDataIn(const std::filesystem::path& folder);
  // The player's own folder for this game.
  static std::filesystem::path DefaultDataFolder();
  // Where the content lies: beside the running program's folder in a build tree, or beside the program itself. Empty
  // when it is in neither place.
  static std::filesystem::path FindShippedFiles();
};

// Gets a file from the web, or from this machine when the address is a path or begins with "file://". Calls back in a
// later frame.
void Download(World& world, const std::string& address, std::function<void(WebAnswer)> done);

}  // namespace lumora
