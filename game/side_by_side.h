#pragma once
#include <functional>
#include <memory>
#include <string>
#include <thread>
#include <utility>

#include "framework/commands/command_sequence.h"
#include "game/testing.h"
#include "sdk/testing.h"

namespace lumora {

// For tests: one of several games that run side by side, each on a device of its own. They take turns: the current
// device, and the answers of the SDK's facades, are those of the game that was used last.
class GameOnDevice {
 public:
  explicit GameOnDevice(const std::string& server, const ModuleLibraries& modules = GameModules())
      : server(server), modules(modules) {
    device.shippedFiles = Device::FindShippedFiles();
    device.KeepDataIn(folder.path);
    Use([this] { Launch(); });
  }
  ~GameOnDevice() {
    Use([this] { game.reset(); });
  }

  template <class F>
  void Use(F act) {
    std::swap(Device::Current(), device);
    if (game) game->Sdk().MakeCurrent();
    act();
    if (game) game->Sdk().Settle();  // its workers know only the current device
    std::swap(Device::Current(), device);
  }
  // Frames, with time for the network.
  bool Until(const std::function<bool()>& holds) {
    for (int i = 0; i < 20'000 && !holds(); ++i) {
      game->world.Step(0.02);
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return holds();
  }
  template <class T>
  std::shared_ptr<T> Get() {
    return game->world.PersistentScene().container->Get<T>();
  }

  std::unique_ptr<Game> game;

 private:
  // All of start-up, but no scene.
  void Launch() {
    game = std::make_unique<Game>(GameSetup{.modules = modules, .firstScene = "", .backend = server});
    const auto startUp = Get<PreloaderCommandSequence>();
    bool hasStarted = false;
    const Subscription listening = startUp->OnSequenceCompleted.On([&] { hasStarted = true; });
    startUp->ExecuteCommands();
    EXPECT_TRUE(Until([&] { return hasStarted; }));
  }

  const std::string server;
  const ModuleLibraries modules;
  const TestFolder folder;
  Device device;
};

}  // namespace lumora
