// What the busiest moments of the whole game cost its main thread, up to the lists that the graphics card is handed.
#include <benchmark/benchmark.h>

#include <functional>

#include "base/processor_time.h"
#include "engine/objects/world.h"
#include "framework/contracts/levels.h"
#include "game/game.h"
#include "tests/benches/measured_game.h"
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
    player.PressBooster("Bomb");
    player.TapCell(4, 6);
    return Watch(world, 3);
  });
}

// Clip and demonstration, over the largest board that has a tutorial.
Frames Tutorial() {
  return InLevel(52, [](Player& player, World& world) {
    player.See("Got it!");
    return Watch(world, 10);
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

// A map of regions and levels, with half of the levels won.
template <Frames (*watch)(World&, IMapViewManager&)>
Frames OnMap(const char* profile) {
  return InGame([=](GameRun& run) {
    run.Choose("--profile " + std::string(profile));
    run.WinLevelsUpTo(30);
    run.Quit();
    World& world = run.GetGame().world;
    ShowNothing(world);
    run.GetPlayer().Tap("Let's go!");
    run.GetPlayer().Wait(6);  // finished regions celebrate, and the camera glides
    return watch(world, *world.PersistentScene().container->Get<IMapViewManager>());
  });
}

// From the request for it until all is there.
Frames Opening(World& world, IMapViewManager& map) {
  const double start = SecondsOfThisThread();
  map.OpenMap();
  Watch(world, 0.2);
  return {SecondsOfThisThread() - start};
}
Frames Resting(World& world, IMapViewManager&) { return Watch(world, 5); }

template <Frames (*moment)(), double (*figure)(const Frames&)>
void FrameOf(benchmark::State& state) {
  for (auto _ : state) state.SetIterationTime(figure(moment()));
}
void InGames(benchmark::internal::Benchmark* bench) {
  bench->UseManualTime()->Iterations(5)->Unit(benchmark::kMillisecond);
}
BENCHMARK(FrameOf<SuperBomb, Average>)->Name("board/super_bomb/average_frame")->Apply(InGames);
BENCHMARK(FrameOf<SuperBomb, Slowest>)->Name("board/super_bomb/slowest_frame")->Apply(InGames);
BENCHMARK(FrameOf<Tutorial, Average>)->Name("board/tutorial/average_frame")->Apply(InGames);
BENCHMARK(FrameOf<Tutorial, Slowest>)->Name("board/tutorial/slowest_frame")->Apply(InGames);
BENCHMARK(FrameOf<ShellGame, Average>)->Name("shell_game/average_frame")->Apply(InGames);
BENCHMARK(FrameOf<ShellGame, Slowest>)->Name("shell_game/slowest_frame")->Apply(InGames);
BENCHMARK(FrameOf<DiceTurn, Average>)->Name("dice/turn/average_frame")->Apply(InGames);
BENCHMARK(FrameOf<DiceTurn, Slowest>)->Name("dice/turn/slowest_frame")->Apply(InGames);

void OpenMap(benchmark::State& state, const char* profile) {
  for (auto _ : state) state.SetIterationTime(Average(OnMap<Opening>(profile)));
}
void RestOnMap(benchmark::State& state, const char* profile) {
  for (auto _ : state) state.SetIterationTime(Average(OnMap<Resting>(profile)));
}
BENCHMARK_CAPTURE(OpenMap, whole, "map")->Name("map/whole/opening")->Apply(InGames);
BENCHMARK_CAPTURE(OpenMap, separated, "separated")->Name("map/separated/opening")->Apply(InGames);
BENCHMARK_CAPTURE(OpenMap, list, "dice")->Name("map/region_list/opening")->Apply(InGames);
BENCHMARK_CAPTURE(RestOnMap, whole, "map")->Name("map/whole/average_frame")->Apply(InGames);
BENCHMARK_CAPTURE(RestOnMap, separated, "separated")->Name("map/separated/average_frame")->Apply(InGames);
BENCHMARK_CAPTURE(RestOnMap, list, "dice")->Name("map/region_list/average_frame")->Apply(InGames);

}  // namespace
}  // namespace lumora
