#pragma once
#include <memory>
#include <optional>
#include <string>

#include "engine/native/window.h"
#include "engine/objects/world.h"
#include "framework/module_frame/module.h"
#include "sdk/whole/api_controller.h"

namespace lumora {

// Everything that the game is made of, in the order in which it is listed.
ModuleLibraries GameModules();

struct GameSetup {
  std::string profile = "";  // see profiles.h; empty for the default one
  ModuleLibraries modules = GameModules();
  std::string firstScene = "LumoraPreloader";           // empty for none
  std::optional<Window::Options> window{};              // none: who wants one opens it
  std::string backend = "";                             // the server's address; empty for none
  AroundWrite aroundWrite = JustWrite;                  // of the SDK's files
  std::optional<std::string> monitoringPasswordHash{};  // see SdkSetup
  std::shared_ptr<const SpeedConfig> config{};          // in place of the one that the game brings along
};

// The whole game. It starts with the first step of its world. Fill Device::Current() before you make one; throws when
// the content is missing or the profile is wrong.
class Game {
 public:
  explicit Game(GameSetup setup = {});
  ~Game();

  // Tells every component that the program ends, then saves. The game also saves whenever it loses the focus.
  // False when something of the player's could not be written.
  bool Quit();

  ApiController& Sdk() { return *sdk; }

 private:
  struct End {
    ~End();
  } end;                               // tells the device
  std::unique_ptr<ApiController> sdk;  // the last to end

 public:
  World world;
  std::unique_ptr<Window> window;

 private:
  void OpenWindow(const GameSetup& setup);

  Subscription savingWhenLeft, postingNotifications;
};

}  // namespace lumora
