// What a frame of each screen costs the game's main thread: the slowest while it comes, and the slowest of the seconds
// after that. One player sees them all, with things to sell, to open and to wear.
#include <map>
#include <string>

#include "base/processor_time.h"
#include "engine/objects/world.h"
#include "game/game.h"
#include "tests/benches/measured_game.h"
#include "tests/benches/measurement.h"
#include "tests/runs/script.h"

namespace lumora {
namespace {

// `before` is played off the record, `way` is what gets timed, and `back` leads to where the next
// screen's lines can begin.
struct Screen {
  const char* name;
  std::vector<const char*> before, way, back;  // in the words of journeys
};
// The order matters, for one player goes through all rows and each begins where the last one
// ended. "board" has no way back, so "leaving" finds the board still open, and its "tap Play on"
// keeps the level alive for "win".
const Screen Screens[] = {
    {"welcome", {}, {"see Let's go!"}, {}},
    {"map", {}, {"tap Let's go!", "listen"}, {}},
    {"dialog", {"tap the bubble of r01_m02"}, {"next line"}, {"listen"}},
    {"settings", {}, {"tap Settings", "popup SettingsPopup"}, {"tap Done"}},
    {"inventory", {}, {"tap Inventory", "popup InventoryPopup"}, {"tap Close"}},
    {"journal", {}, {"tap Journal", "popup JournalPopup"}, {"tap Close"}},
    {"shop", {}, {"tap PremiumCurrency", "popup ShopView"}, {"tap Close"}},
    {"season", {}, {"tap RelicTrail_HudMeter", "popup RelicTrail_FTUE"}, {"tap Close"}},
    {"figure", {}, {"tap CustomizationButton", "see Done"}, {"tap Close", "no popup"}},
    {"gift", {}, {"tap TimeBonusdaily", "popup TimeBonusAvailablePopup"}, {"tap Collect", "tap Ok", "no popup"}},
    {"chest", {"win a chest BronzeChest"}, {"tap Bronze chest", "see Start"}, {"tap Start", "no popup"}},
    {"board", {}, {"tap Play", "play 1"}, {}},
    {"leaving", {}, {"tap Leave", "popup QuitGamePopup"}, {"tap Play on", "no popup"}},
    {"win", {}, {"play", "popup WinPopup"}, {"tap Continue", "listen"}},
};

// `opening` is the slowest single frame on the way to the screen, and `after` holds each frame of
// the three seconds that follow.
struct ScreenFrames {
  double opening = 0;
  Frames after;
};
using Tour = std::map<std::string, ScreenFrames>;

Tour SeeAll() {
  Tour tour;
  WithNewPlayer([&](GameRun& run) {
    const auto say = [&](const std::vector<const char*>& lines) {
      for (const char* line : lines) {
        const ScriptLine read = ReadLine(0, line);
        read.word->act(run, read.blanks);
      }
    };
    // Ends with a quit because the first screen waits for "Let's go!" again.
    say({"levels up to 4 are won", "quit", "tap Let's go!", "listen", "quit"});
    World& world = run.GetGame().world;
    ShowNothing(world);
    for (const Screen& screen : Screens) {
      say(screen.before);
      // Made anew for each screen and only after `before`, so that the frames of preparing are not
      // seen.
      const FrameWatch watch(world);
      say(screen.way);
      // Braces evaluate from left to right: the slowest is taken before Watch steps the world,
      // whose frames this watch would hear as well.
      tour[screen.name] = {Slowest(watch.Seen()), Watch(world, 3)};
      say(screen.back);
    }
  });
  return tour;
}

// Filled by Quickest, so whoever reads it has to call that first.
double memory = 0;

// Plays five tours when first asked and keeps the result for all lines. The memory is that of the
// first tour alone; times are the least of the five, frame by frame.
const Tour& Quickest() {
  static const Tour quickest = [] {
    ForgetGreatestMemory();
    Tour best = SeeAll();
    memory = GreatestMemory();
    for (int more = 0; more < 4; ++more) {
      for (const auto& [name, seen] : SeeAll()) {
        ScreenFrames& frames = best.at(name);
        frames.opening = std::min(frames.opening, seen.opening);
        KeepQuicker(frames.after, seen.after);
      }
    }
    return best;
  }();
  return quickest;
}

// With the server that runs inside the program, without what a graphics card holds.
const Measurement greatestMemory(
    "screens/greatest_memory", [] { return Quickest(), memory; }, 1, "MB");

// Only registers the lines, no game is played yet. The lambdas hold `name` by value because it is
// gone by the time they run.
const std::vector<Measurement> screens = [] {
  std::vector<Measurement> all;
  for (const Screen& screen : Screens) {
    const std::string name = screen.name;
    all.emplace_back("screens/" + name + "/opening_frame", [=] { return Quickest().at(name).opening; });
    all.emplace_back("screens/" + name + "/slowest_frame", [=] { return Slowest(Quickest().at(name).after); });
  }
  return all;
}();

}  // namespace
}  // namespace lumora
