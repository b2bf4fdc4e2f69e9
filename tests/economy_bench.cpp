// What the economy's screens cost the game's main thread, up to the lists that the graphics card is handed.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>

#include "engine/assets/assets.h"
#include "engine/draw/drawing.h"
#include "engine/draw/null_display.h"
#include "engine/services/container.h"
#include "framework/contracts/shop.h"
#include "game/game.h"
#include "tests/game_run.h"

namespace lumora {
namespace {

double TimeOfThread() {
  timespec now;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
  return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e9;
}

// The frame in which a player opens the shop for the first time, with the look of one offer in a bundle of its own.
double OpenShop() {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  const auto folder = std::filesystem::temp_directory_path() / ("lumora_economy_bench" + std::to_string(getpid()));
  double seconds = 0;
  {
    GameRun run(folder, DateTime(2026, 1, 1));
    run.Desk().Publish(run.Now());
    run.OnMap().Arrive();
    run.Quit();
    World& world = run.GetGame().world;
    world.Use<Drawing>().display = std::make_shared<NullDisplay>();
    run.OnMap().Arrive();
    const auto signals = world.PersistentScene().container->Get<SignalBus>();
    const auto reason = world.Use<Assets>().Load<ShopOpenDataScriptableObject>("UI/Shop/ResourcesClicked");
    const double start = TimeOfThread();
    signals->Fire(OpenShopSignal{reason, {}});
    world.Step(Player::FrameTime);
    seconds = TimeOfThread() - start;
    run.GetPlayer().See("Welcome!");
  }
  std::filesystem::remove_all(folder);
  return seconds;
}

void Shop(benchmark::State& state) {
  for (auto _ : state) state.SetIterationTime(OpenShop());
}
BENCHMARK(Shop)->Name("economy/open_shop")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
