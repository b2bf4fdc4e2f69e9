// What the economy's screens cost the game's main thread, up to the lists that the graphics card is handed.
#include <benchmark/benchmark.h>
#include <unistd.h>

#include <cstdlib>

#include "base/processor_time.h"
#include "engine/assets/assets.h"
#include "engine/draw/drawing.h"
#include "engine/draw/null_display.h"
#include "engine/draw/particles.h"
#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/shop.h"
#include "game/game.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "tests/runs/game_run.h"
#include "ui/hud/resource_view.h"

namespace lumora {
namespace {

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
    const double start = SecondsOfThisThread();
    signals->Fire(OpenShopSignal{reason, {}});
    world.Step(Player::FrameTime);
    seconds = SecondsOfThisThread() - start;
    run.GetPlayer().See("Welcome!");
  }
  std::filesystem::remove_all(folder);
  return seconds;
}

void Shop(benchmark::State& state) {
  for (auto _ : state) state.SetIterationTime(OpenShop());
}
BENCHMARK(Shop)->Name("economy/open_shop")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

// A frame of the map with its HUD, the timer of a chest, and 200 rewards on their way to a counter.
double FrameWithFountain() {
  constexpr int Frames = 30;
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  const auto folder = std::filesystem::temp_directory_path() / ("lumora_economy_bench" + std::to_string(getpid()));
  double seconds = 0;
  {
    GameRun run(folder, DateTime(2026, 1, 1));
    World& world = run.GetGame().world;
    Container& project = *world.PersistentScene().container;
    world.Use<Drawing>().display = std::make_shared<NullDisplay>();
    run.OnMap().Arrive();
    std::vector<AddChestSuccess> added;
    std::vector<AddChestFailed> failed;
    project.Get<IChestsManager>()->AddChests({{"SilverChest", false}}, added, failed);
    project.Get<IChestsManager>()->StartOpeningChest(added.at(0).Id);

    const auto pattern = world.Use<Assets>().FindBundle("mission_rewards")->Load<Template>("Fountain");
    Object& fountain = world.Clone(pattern->Top());
    fountain.SetActive(true);
    ParticleSystem& rewards = *fountain.Get<ParticleSystem>();
    rewards.Emit(200);
    run.GetPlayer().Wait(1.5);
    const Guid& crystal = QVInventoryItemsGenerated::Crystal_Id;
    HudResourceView& counter = *HudResourceView::GetViewsByItemId(world, crystal).at(0);
    project.Get<SignalBus>()->Fire(MoveParticlesSignal{{rewards}, *counter.iconTransform, 0, {}, {}});
    const double start = SecondsOfThisThread();
    for (int i = 0; i < Frames; ++i) world.Step(Player::FrameTime);
    seconds = (SecondsOfThisThread() - start) / Frames;
  }
  std::filesystem::remove_all(folder);
  return seconds;
}

void Fountain(benchmark::State& state) {
  for (auto _ : state) state.SetIterationTime(FrameWithFountain());
}
BENCHMARK(Fountain)->Name("economy/fountain_frame")->UseManualTime()->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace lumora
