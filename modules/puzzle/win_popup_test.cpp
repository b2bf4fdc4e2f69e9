#include "modules/puzzle/win_popup.h"

#include <gtest/gtest.h>

#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "framework/contracts/rewards.h"
#include "framework/progress/complete_level.h"
#include "framework/silent_audio.h"
#include "modules/level_map/testing.h"
#include "modules/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

// Pays a star and two crystals for a level that is new.
struct PayingLevels : FewLevelsManager {
  PayingLevels(FewLevels& all, SignalBus& signals) : FewLevelsManager(all), signals(signals) {}
  void CompleteLevel(const Level& level) override {
    using Item = QVInventoryItemsGenerated;
    const TransactionEntity::Amounts reward{{Item::Star_Id, 1}, {Item::Crystal_Id, 2}};
    if (!WasCompletedBefore(level))
      signals.Fire(OnLevelRewardGrantedSignal{std::make_shared<TransactionEntity>(
          TransactionEntity::Amounts(), reward, reward, TransactionEntity::Amounts())});
    FewLevelsManager::CompleteLevel(level);
  }
  SignalBus& signals;
};

struct NamedPictures : IRewardIconsViewManager {
  explicit NamedPictures(World& world) : world(world) {}
  std::vector<Object*> GetReward(const std::string&) override { return {&world.Create("0-5")}; }
  std::vector<Object*> GetItems(const Items& items) override {
    std::vector<Object*> pictures;
    for (const auto& [id, amount] : items) pictures.push_back(&world.Create(std::to_string(amount)));
    return pictures;
  }
  World& world;
};

TEST(WinPopup, ShowsWhatItsLevelHasBrought) {
  World world;
  FewLevels levels(2);
  const auto signals = std::make_shared<SignalBus>();
  const auto progress = std::make_shared<PayingLevels>(levels, *signals);
  progress->won = {1};
  const auto project = Container::New();
  project->Bind<SignalBus>().Instance(signals);
  project->Bind<IAudioManager>().Instance(std::make_shared<SilentAudio>());
  project->Bind<IRewardIconsViewManager>().Instance(std::make_shared<NamedPictures>(world));

  std::string shown;
  for (const Level& level : levels.levels) {
    auto& popup = AddInjected<ZudaDerWinPopupView>(*project, world.Create("WinPopup"));
    popup.rewardsContainer = world.Create("Rewards", &popup.Owner());
    ZudaDerWinPopupViewEntity won;
    won.Won = CompleteLevel(*progress, *signals, {.LevelConfig = level});
    InitWith(popup, won);
    shown += "level " + std::to_string(level->levelId.Index) + ": ";
    for (size_t i = 0; i < popup.rewardsContainer->ChildCount(); ++i)
      shown += popup.rewardsContainer->Child(i).name + ' ';
  }
  EXPECT_EQ(shown, "level 1: level 2: 1 2 ");
}

}  // namespace
}  // namespace lumora
