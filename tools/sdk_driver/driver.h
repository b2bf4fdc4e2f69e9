#pragma once
#include <atomic>
#include <deque>
#include <filesystem>
#include <functional>
#include <memory>
#include <string>

#include "base/log_recorder.h"
#include "engine/objects/world.h"
#include "sdk/core/settings/settings.h"
#include "sdk/whole/api_controller.h"
#include "tools/sdk_driver/mortality.h"

namespace lumora::driver {

class SlowNetwork;

// What the game ships with. Throws when it is missing.
struct ShippedGame {
  ShippedGame();
  World world;
  General::Settings settings;  // may be changed until the SDK is initialised
  std::shared_ptr<const SpeedConfig> config;
};

// A device with the game's settings and a local store, whose frames run only while it performs a verb. They take no
// time unless somebody waits, so nothing is tried again behind the back of who drives it.
class Driver {
 public:
  Driver(ShippedGame& game, const std::filesystem::path& folder, std::string backend);  // the last is empty for none

  std::string Perform(const std::string& line);  // never throws: the answer tells a failure
  bool Quit();                                   // false when something could not be saved

  // --- for the verbs. What one of them keeps for the next goes into sdk.Use<T>().
  void Wait(double seconds);
  bool Until(const std::function<bool()>& holds);  // in real time; false after half a minute
  void ShiftClock(TimeSpan by) { clockShift += by.count(); }
  // Otherwise answers come before the next frame. Throws without a backend.
  void SlowDownNetwork();

  std::deque<std::string> news;  // what has happened without being asked for, oldest first
  log::Errors errors;
  Mortality mortality;

 private:
  SdkSetup Equip(const std::filesystem::path& folder, std::string backend);
  void Frame(double seconds);
  void Rest();

  std::atomic<int64_t> clockShift = 0;
  Device device;

 public:
  ShippedGame& game;
  ApiController sdk;

 private:
  std::shared_ptr<SlowNetwork> slowNetwork;
};

}  // namespace lumora::driver
