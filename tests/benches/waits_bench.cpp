// How long a player waits from the start to a map that takes taps, from the button of a level to such a board, and
// back. At the very first start the story speaks before the map is free: there it is the way to its first line.
//
//   as_played      on the clock, with pictures unpacked on other threads
//   slowest_frame  of these: the work of the game's thread
//   effects        the game's own time, if nothing took any work: fades, movements, a frame for each step of the start
//   work           of the game's thread, when it does everything by itself
//
// None of them counts the drawing, which has a card of its own; but the start opens a window.
#include <algorithm>
#include <chrono>
#include <string>
#include <utility>
#include <vector>

#include "backend/local/local_backend.h"
#include "base/processor_time.h"
#include "engine/assets/assets.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/time/frame_pace.h"
#include "framework/contracts/popups.h"
#include "game/back_ends/chosen_backend.h"
#include "game/game.h"
#include "puzzle/view/match3_controller.h"
#include "story/ui/dialog/dialog_view.h"
#include "tests/benches/measured_game.h"
#include "tests/benches/measurement.h"

namespace lumora {
namespace {

using Clock = std::chrono::steady_clock;

struct Wait {
  double asPlayed = 0, slowestFrame = 0, effects = 0, work = 0;  // seconds
};

// Adds what passes while this lives.
class Waiting {
 public:
  Waiting(Wait& wait, bool asPlayed) : wait(wait), asPlayed(asPlayed) {}
  ~Waiting() {
    if (asPlayed) wait.asPlayed += std::chrono::duration<double>(Clock::now() - began).count();
  }

  void Until(Game& game, const std::function<bool()>& isReady) {
    game.world.Use<FramePace>().Begin();
    while (!isReady()) {
      if (Clock::now() - began > std::chrono::minutes(1)) throw Disappointment("the game does not go on");
      if (!asPlayed) game.Sdk().Settle();
      const double start = SecondsOfThisThread();
      asPlayed ? game.world.Use<FramePace>().Step() : game.world.Step(Player::FrameTime);
      const double work = SecondsOfThisThread() - start;
      if (asPlayed) {
        wait.slowestFrame = std::max(wait.slowestFrame, work);
      } else {
        wait.work += work;
        wait.effects += Player::FrameTime;
      }
    }
  }

 private:
  Wait& wait;
  const bool asPlayed;
  const Clock::time_point began = Clock::now();
};

struct Waits {
  Wait first, map, board, back;
};

// A game that was started, with its welcome closed and `isReady`.
struct Started {
  using Ready = std::function<bool(Game&, Player&)>;

  Started(Wait& wait, bool asPlayed, const Ready& isReady) : backend("") {
    backend.Local()->SetClock(Device::Current().utcNow());
    {
      Waiting waiting(wait, asPlayed);
      const double start = SecondsOfThisThread();
      game = std::make_unique<Game>(GameSetup{.window = Window::Options{}, .backend = backend.Address()});
      if (!asPlayed) wait.work += SecondsOfThisThread() - start;
      ShowNothing(game->world);
      game->world.Use<Assets>().usesThreads = asPlayed;
      player = std::make_unique<Player>(*game);
      waiting.Until(*game, [&] { return player->CanTap("Let's go!"); });
    }
    player->Tap("Let's go!");
    Waiting(wait, asPlayed).Until(*game, [&] { return isReady(*game, *player); });
  }

  const ChosenBackend backend;
  std::unique_ptr<Game> game;
  std::unique_ptr<Player> player;
};

void MeasureFirst(Waits& waits, bool asPlayed) {
  WithNewPlayer([&](GameRun& run) {
    run.GetGame();  // the device is there
    run.Quit();
    run.ChangeDevice();
    Started(waits.first, asPlayed, [](Game& game, Player&) { return game.world.First<DialogView>() != nullptr; });
  });
}

void Measure(Waits& waits, bool asPlayed) {
  const Started started(waits.map, asPlayed, [](Game&, Player& player) { return player.CanTap("Play"); });
  const auto& [backend, game, player] = started;

  player->Tap("Play");
  const auto popups = game->world.PersistentScene().container->Get<IPopupViewManager>();
  Waiting(waits.board, asPlayed).Until(*game, [&] {
    const Match3Controller* const board = Match3Controller::Find(game->world);
    return board && !board->CoreIsBusy() && !popups->IsPopups();
  });

  player->Tap("Leave");
  player->SeePopup("QuitGamePopup");
  player->Tap("Leave");
  Waiting(waits.back, asPlayed).Until(*game, [&] { return player->CanTap("Play"); });
}

const Waits& All() {
  static const Waits all = [] {
    Waits waits;
    for (const bool asPlayed : {false, true}) MeasureFirst(waits, asPlayed);
    WithNewPlayer([&](GameRun& run) {
      run.WinLevelsUpTo(4);  // the fifth has no tutorial
      run.Quit();
      run.OnMap().Arrive();
      for (const char* button : {"TimeBonusdaily", "Collect", "Ok"}) run.GetPlayer().Tap(button);  // or it waits there
      run.Quit();
      for (const bool asPlayed : {false, true}) Measure(waits, asPlayed);
    });
    return waits;
  }();
  return all;
}

const std::vector<Measurement> waits = [] {
  std::vector<Measurement> all;
  for (const auto& [way, wait] :
       {std::pair("start/first_to_story/", &Waits::first), std::pair("start/to_map/", &Waits::map),
        std::pair("board/to_play/", &Waits::board), std::pair("board/to_map/", &Waits::back)})
    for (const auto& [name, figure] :
         {std::pair("as_played", &Wait::asPlayed), std::pair("slowest_frame", &Wait::slowestFrame),
          std::pair("effects", &Wait::effects), std::pair("work", &Wait::work)})
      all.emplace_back(std::string(way) + name, [=] { return All().*wait.*figure; });
  return all;
}();

}  // namespace
}  // namespace lumora
