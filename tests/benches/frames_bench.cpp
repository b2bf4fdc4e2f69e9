// What the busiest moments of the whole game cost its main thread, up to the calls to the graphics card.
#include <functional>

#include "base/processor_time.h"
#include "engine/objects/world.h"
#include "framework/contracts/levels.h"
#include "game/game.h"
#include "tests/benches/measured_game.h"
#include "tests/benches/measurement.h"
#include "tests/players/map_player.h"

namespace lumora {
namespace {

// A game of its own, from which `play` gives the frames that count.
Frames InGame(const std::function<Frames(GameRun&)>& play) {
  Frames frames;
  WithNewPlayer([&](GameRun& run) { frames = play(run); });
  return frames;
}

// A new player opens this level.
Frames InLevel(int number, Frames (*play)(Player&, World&)) {
  return InGame([=](GameRun& run) {
    run.WinLevelsUpTo(number - 1);
    run.Quit();
    ShowNothing(run.GetGame().world);
    run.OnMap().Arrive();
    run.GetPlayer().Tap("Level " + std::to_string(number));
    return play(run.GetPlayer(), run.GetGame().world);
  });
}

// The level with the most pieces, a third of which go.
Frames SuperBomb() {
  return InLevel(60, [](Player& player, World& world) {
    player.Tap("Play");  // without the boosters that the window before it offers
    player.PressBooster("Bomb");
    player.TapCell(4, 6);
    return Watch(world, 3);
  });
}

// Clip and demonstration, until that has begun anew, over the largest board that has a tutorial.
Frames Tutorial() {
  return InLevel(52, [](Player& player, World& world) {
    player.See("Got it!");
    return Watch(world, 12);
  });
}

// The chests show their pearls, close and are mixed.
Frames ShellGame() {
  return InGame([](GameRun& run) {
    World& world = run.GetGame().world;
    ShowNothing(world);
    run.GiveTickets(1);
    run.GetPlayer().Tap("Let's go!");
    run.OnMap().Listen("I'm ready!");
    run.GetPlayer().Tap("Ready");
    return Watch(world, 8);
  });
}

// Dice tumble, a row is filled, and the computer answers.
Frames DiceTurn() {
  return InGame([](GameRun& run) {
    run.Choose("--profile dice");
    World& world = run.GetGame().world;
    ShowNothing(world);
    Player& player = run.GetPlayer();
    player.Tap("Let's go!");
    MapPlayer(player, world).TapLevel(1);
    player.Tap("Play");
    player.Tap("Roll");
    Frames frames = Watch(world, 1);
    player.Tap("Score12");
    player.Tap("Write it down");
    const Frames answer = Watch(world, 3);
    frames.insert(frames.end(), answer.begin(), answer.end());
    return frames;
  });
}

template <Frames (*play)()>
const Frames& Quickest() {
  static const Frames quickest = [] {
    Frames best = play();
    for (int more = 0; more < 4; ++more) KeepQuicker(best, play());
    return best;
  }();
  return quickest;
}

// On a map of regions and levels, with half of the levels won.
double OnMap(const char* profile, double (*measure)(World&, IMapViewManager&)) {
  double seconds = 0;
  WithNewPlayer([&](GameRun& run) {
    run.Choose("--profile " + std::string(profile));
    run.WinLevelsUpTo(30);
    run.Quit();
    World& world = run.GetGame().world;
    ShowNothing(world);
    run.GetPlayer().Tap("Let's go!");
    run.GetPlayer().Wait(6);  // finished regions celebrate, and the camera glides
    seconds = measure(world, *world.PersistentScene().container->Get<IMapViewManager>());
  });
  return seconds;
}

// From the request for the map until all is there.
double TimeToOpen(World& world, IMapViewManager& map) {
  const double start = SecondsOfThisThread();
  map.OpenMap();
  Watch(world, 0.2);
  return SecondsOfThisThread() - start;
}
double FrameAtRest(World& world, IMapViewManager&) { return Average(Watch(world, 5)); }

const Measurement moments[] = {
    {"board/super_bomb/average_frame", [] { return Average(Quickest<SuperBomb>()); }},
    {"board/super_bomb/slowest_frame", [] { return Slowest(Quickest<SuperBomb>()); }},
    {"board/tutorial/average_frame", [] { return Average(Quickest<Tutorial>()); }},
    {"board/tutorial/slowest_frame", [] { return Slowest(Quickest<Tutorial>()); }},
    {"shell_game/average_frame", [] { return Average(Quickest<ShellGame>()); }},
    {"shell_game/slowest_frame", [] { return Slowest(Quickest<ShellGame>()); }},
    {"dice/turn/average_frame", [] { return Average(Quickest<DiceTurn>()); }},
    {"dice/turn/slowest_frame", [] { return Slowest(Quickest<DiceTurn>()); }},
    {"map/whole/opening", [] { return OnMap("map", TimeToOpen); }, 5},
    {"map/separated/opening", [] { return OnMap("separated", TimeToOpen); }, 5},
    {"map/region_list/opening", [] { return OnMap("dice", TimeToOpen); }, 5},
    {"map/whole/average_frame", [] { return OnMap("map", FrameAtRest); }, 5},
    {"map/separated/average_frame", [] { return OnMap("separated", FrameAtRest); }, 5},
    {"map/region_list/average_frame", [] { return OnMap("dice", FrameAtRest); }, 5},
};

}  // namespace
}  // namespace lumora
