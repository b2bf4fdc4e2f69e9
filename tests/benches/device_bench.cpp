// What the device of a new player has to bear in his first evening: seven levels, four missions and the first openings
// of what lies around the map, on the screen of a phone, with pictures unpacked on other threads.
//
//   card      megabytes of textures and buffers, on the map; and the most of textures that one frame sends
//   map, shop what is painted in a frame at rest: calls to the card, passes, and how many times over the whole screen
//   memory    the greatest of the process, with the server that runs inside it, in megabytes
//   frames    the slowest on the clock
//   disk      how often the thread that draws has waited for it, from the start through two missions and two levels
//
// Frames that a loading screen covers don't count. The game goes faster than in life, and so the other threads and the
// disk are as slow for it as on a cheap phone.
#include <sys/syscall.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <map>
#include <string>
#include <thread>

#include "engine/native/test_card/test_card.h"
#include "engine/objects/world.h"
#include "engine/time/frame_pace.h"
#include "framework/loading/loading_popup.h"
#include "game/game.h"
#include "tests/benches/measured_game.h"
#include "tests/benches/measurement.h"
#include "tests/runs/script.h"

static int waitsForDisk;
static int Await(long call, int file) {
  if (gettid() == getpid()) ++waitsForDisk;
  return static_cast<int>(syscall(call, file));
}
int fsync(int file) { return Await(SYS_fsync, file); }
int fdatasync(int file) { return Await(SYS_fdatasync, file); }

namespace lumora {
namespace {

class Evening {
 public:
  std::map<std::string, double> figures;

  explicit Evening(GameRun& run) : run(run) {
    run.SetScreen(1080, 2340);
    setenv("ALSOFT_DRIVERS", "null", 1);  // sounds are mixed, wherever this runs
    run.BeReal(false);
    World& world = run.GetGame().world;
    ShowNothing(world);
    run.GetPlayer().step = [this, &world](double seconds) { Step(world, seconds); };

    Say({"tap Let's go!", "listen", "play the mission r01_m02", "win a level", "play the mission r01_m03",
         "win a level"});
    figures["disk/waits"] = waitsForDisk;
    Rest("map");
    figures["card/after_2_levels"] = TestCard::Megabytes();
    Say({"tap PremiumCurrency", "popup ShopView"});
    Rest("shop");
    Say({"tap Close", "tap CustomizationButton", "see Done", "tap Close", "tap Journal", "popup JournalPopup",
         "tap Close", "tap Inventory", "popup InventoryPopup", "tap Close", "tap Settings", "popup SettingsPopup",
         "tap Done"});
    Say({"play the mission r01_m04", "win a level", "play the mission r01_m05", "win a level", "win a level",
         "win a level", "win a level"});
    Rest("");
    figures["card/after_7_levels"] = TestCard::Megabytes();
    figures["memory"] = GreatestMemory();
  }

 private:
  void Say(std::initializer_list<const char*> lines) {
    for (const char* line : lines) {
      const ScriptLine read = ReadLine(0, line);
      read.word->act(run, read.blanks);
    }
  }

  void Rest(const std::string& where) {
    run.GetPlayer().Wait(1);
    if (where.empty()) return;
    figures[where + "/calls"] = TestCard::LastFrame().calls;
    figures[where + "/passes"] = TestCard::LastFrame().passes;
    figures[where + "/layers"] = TestCard::LastFrame().layers;
  }

  void Step(World& world, double seconds) {
    using Clock = std::chrono::steady_clock;
    constexpr auto BetweenFrames = std::chrono::milliseconds(4);
    const Clock::time_point start = Clock::now();
    world.Step(seconds);
    const Clock::time_point end = Clock::now();
    const bool isCovered = world.Use<FramePace>().IsHurried() || world.First<LoadingPopup>();
    if (!isCovered) {
      const auto keepMost = [](double& most, double value) { most = std::max(most, value); };
      keepMost(figures["frames/slowest"], std::chrono::duration<double>(end - start).count());
      keepMost(figures["card/most_sent_in_a_frame"], TestCard::LastFrame().sent);
    }
    std::this_thread::sleep_until(start + BetweenFrames);
  }

  GameRun& run;
};

// One player tells all.
double FigureOf(const std::string& name) {
  static const std::map<std::string, double> figures = [] {
    std::map<std::string, double> all;
    waitsForDisk = 0;
    WithNewPlayer([&](GameRun& run) { all = Evening(run).figures; });
    return all;
  }();
  return figures.at(name);
}

const std::vector<Measurement> device = [] {
  std::vector<Measurement> all;
  for (const auto& [name, unit] :
       {std::pair("card/after_2_levels", "MB"), std::pair("card/after_7_levels", "MB"),
        std::pair("card/most_sent_in_a_frame", "MB"), std::pair("map/calls", "calls"),
        std::pair("map/passes", "passes"), std::pair("map/layers", "layers"), std::pair("shop/layers", "layers"),
        std::pair("memory", "MB"), std::pair("frames/slowest", ""), std::pair("disk/waits", "waits")})
    all.emplace_back(
        "device/" + std::string(name), [name] { return FigureOf(name); }, 1, unit);
  return all;
}();

}  // namespace
}  // namespace lumora
