// What the economy's screens cost the game's main thread, up to the calls to the graphics card.
#include "base/processor_time.h"
#include "engine/assets/assets.h"
#include "engine/draw/particles.h"
#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/shop.h"
#include "game/game.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "tests/benches/measured_game.h"
#include "tests/benches/measurement.h"
#include "ui/hud/resource_view.h"

namespace lumora {
namespace {

// The frame in which a player opens the shop for the first time, with the look of one offer in a bundle of its own.
double OpenShop() {
  double seconds = 0;
  WithNewPlayer([&](GameRun& run) {
    run.Desk().Publish(run.Now());
    run.OnMap().Arrive();
    run.Quit();
    World& world = run.GetGame().world;
    ShowNothing(world);
    run.OnMap().Arrive();
    const auto signals = world.PersistentScene().container->Get<SignalBus>();
    const auto reason = world.Use<Assets>().Load<ShopOpenDataScriptableObject>("UI/Shop/ResourcesClicked");
    const double start = SecondsOfThisThread();
    signals->Fire(OpenShopSignal{reason, {}});
    world.Step(Player::FrameTime);
    seconds = SecondsOfThisThread() - start;
    run.GetPlayer().See("Best value!");
  });
  return seconds;
}

// A frame of the map with its HUD, the timer of a chest, and 200 rewards on their way to a counter.
double FrameWithFountain() {
  double seconds = 0;
  WithNewPlayer([&](GameRun& run) {
    World& world = run.GetGame().world;
    Container& project = *world.PersistentScene().container;
    ShowNothing(world);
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
    seconds = Average(Watch(world, 0.5));
  });
  return seconds;
}

const Measurement economy[] = {{"economy/open_shop", OpenShop}, {"economy/fountain_frame", FrameWithFountain}};

}  // namespace
}  // namespace lumora
