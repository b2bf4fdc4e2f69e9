/*
 * Plays the opening of a fresh game on a substitute device, by taps up to the map and then by a
 * signal into a level. The device is set up before the player, and the map is asked for before the
 * level, so the answer names the first stage that was not reached. Both waits watch a flag that a
 * signal handler sets and give up after a fixed number of frames, so a game that gets stuck still
 * yields an answer.
 */
#include "tools/live/publisher/first_steps.h"

#include <utility>

#include "base/log_recorder.h"
#include "engine/device/device.h"
#include "engine/device/input.h"
#include "engine/draw/drawing.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "game/game.h"
#include "sdk/content/config/checked_content.h"

namespace lumora::live {
namespace {

// Nothing of it stays, and what the program has of its own comes back.
class OwnDevice {
 public:
  OwnDevice() : sdk(SdkRuntime::Required()) {
    device.shippedFiles = Device::Current().shippedFiles;
    std::swap(Device::Current(), device);
  }
  ~OwnDevice() {
    std::swap(Device::Current(), device);
    sdk.MakeCurrent();
  }

 private:
  SdkRuntime& sdk;
  Device device;
};

class NewPlayer {
 public:
  NewPlayer(std::shared_ptr<const SpeedConfig> config, const std::map<std::string, std::string>& files)
      : game({.config = std::move(config)}) {
    game.Sdk().Use<CheckedContent>().files = &files;
  }

  // Whoever only taps on hears the whole story.
  bool ComesToTheMap() {
    bool isThere = false;
    const auto arriving = signals.On<OnRegionsEnteredSignal>([&](const auto&) { isThere = true; });
    const auto popups = project.Get<IPopupViewManager>();
    const Vec2 middle = game.world.Use<Drawing>().ScreenSize() / 2;
    // Down and up are followed by 5 frames apiece, so 300 taps come to 3000 frames at most.
    for (int taps = 0; taps < 300 && !isThere; ++taps) {
      if (BasePopup* const popup = popups->CurrentOpenedPopup()) popup->Close();
      for (const auto act : {&Input::TouchDown, &Input::TouchUp}) {
        (game.world.Use<Input>().*act)(0, middle);
        Step(5);
      }
    }
    return isThere;
  }

  bool OpensALevel() {
    bool isOpen = false;
    // Listening begins before the request goes out, so a level that starts within Fire itself
    // counts too.
    const auto opening = signals.On<OnLevelStartedSignal>([&](const auto&) { isOpen = true; });
    signals.Fire(LevelStartRequestSignal{});
    for (int frames = 0; frames < 500 && !isOpen; ++frames) Step(1);
    return isOpen;
  }

 private:
  void Step(int frames) {
    for (int i = 0; i < frames; ++i) game.world.Step(0.02);
  }

  Game game;
  Container& project = *game.world.PersistentScene().container;
  SignalBus& signals = *project.Get<SignalBus>();
};

}  // namespace

std::string FindOutOfReach(std::shared_ptr<const SpeedConfig> config, const std::map<std::string, std::string>& files) {
  const log::Recorder silence;
  // Declared before the player, so the player's game is destroyed while this device is still
  // current.
  const OwnDevice device;
  NewPlayer player(std::move(config), files);
  if (!player.ComesToTheMap()) return "the map";
  return player.OpensALevel() ? "" : "a level";
}

}  // namespace lumora::live
