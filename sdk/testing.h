#pragma once
#include <atomic>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "base/time_zone.h"
#include "engine/objects/world.h"
#include "sdk/core/settings/settings.h"
#include "sdk/economy/store/local_store.h"
#include "sdk/session/profile/player_profile.h"
#include "sdk/whole/api_controller.h"

namespace lumora {

// The game's own settings, read from the source tree; tests run at its top.
std::shared_ptr<General::Settings> ShippedSettings();

// For the tests of other rooms: an SDK without a server, and its configuration as plain JSON.
SdkSetup OfflineSdk(const Json& config = Json::Object());

// The first two calls to each address that holds this text, such as a method's name, time out in a hundredth of their
// time. Later tries have all of it, as other calls do, however loaded the machine is.
void HurryTimeOuts(SdkRuntime& sdk, const std::string& calls = "");

// Holds back the answers to such calls that are made from now on. The returned function lets them arrive, also when
// other calls are held back since. Until then Step() the device: before each of its frames, Wait() would give them 20
// seconds.
std::function<void()> HoldAnswers(SdkRuntime& sdk, const std::string& calls);

// What is saved of a player who counts his levels.
struct LevelProfile : PlayerProfileOf<LevelProfile> {
  int level = 0;
  void Describe(Fields& fields) override { fields("Level", level); }
  bool Merge(IPlayerProfile&) override { return false; }  // so a copy that is wrongly trusted shows
};

// A new folder that goes with this.
struct TestFolder {
  TestFolder();
  ~TestFolder();
  TestFolder(const TestFolder&) = delete;
  const std::filesystem::path path;
};

// For tests: one device without a window, with a folder and a clock of its own. Several can run side by side; the
// facades answer through the one that was used last.
//
//   TestDevice phone(server.Address());
//   phone.Launch();
//   QVInventory::GrantItems(...);
//   phone.Wait(1);
class TestDevice {
 public:
  explicit TestDevice(std::string backend = "");  // empty: there is no server
  ~TestDevice();

  // --- for the next start
  const TestFolder folder;
  Device device;
  const std::shared_ptr<General::Settings> settings = ShippedSettings();
  const std::shared_ptr<LocalStore> appStore = std::make_shared<LocalStore>(device);
  SdkSetup setup;
  std::function<std::shared_ptr<IPlayerProfile>()> makeProfile;  // may be empty

  void Open();    // the program runs, but has not initialised the SDK
  void Start();   // opens, unless it is open, and initialises
  void Launch();  // starts, unless it has, and logs in
  void SignIn();  // links one account: all devices that have done so play as one
  bool Quit();    // saves first
  void Kill();
  void Reinstall();  // kills, and empties the folder of files
  void ShiftClock(TimeSpan by) { now = now.load() + by.count(); }
  // The folder of its files, where nothing moves before the next frame: so it can be copied while the device runs.
  const std::filesystem::path& FilesAtRest();

  // Makes it the current one.
  ApiController& Use();
  World& GetWorld() { return *world; }
  void Step(double seconds = 0.02);  // one frame, whatever the network does
  void Wait(double seconds = 0);     // frames, at least two; before each, the HTTP calls under way end
  // Likewise, until something holds; false when it does not within so much frame time.
  bool Until(const std::function<bool()>& holds, double seconds = 120);
  // For sockets, which no frame waits for: gives them real time, and no frame time, so that nothing else times out.
  bool UntilHeard(const std::function<bool()>& holds);

 private:
  std::atomic<int64_t> now = DateTime::UtcNow().Ticks();
  std::unique_ptr<World> world;
  std::unique_ptr<ApiController> sdk;
};

}  // namespace lumora
