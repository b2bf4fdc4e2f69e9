#include "modules/level_map/view/open_level_popup.h"

#include <gmock/gmock.h>

#include "engine/widgets/text.h"
#include "framework/popups/testing.h"
#include "framework/testing.h"

namespace lumora {
namespace {

struct NamedIcons : IRewardIconsViewManager {
  void Inject(Injector& needs) { needs(world); }
  std::vector<Object*> GetReward(const std::string& rewardId) override { return {&world->Create(rewardId)}; }
  std::vector<Object*> GetItems(const Items&) override { return {}; }
  std::shared_ptr<World> world;
};

TEST(OpenLevelPopup, ShowsOnlyWhatItsLevelPaysWhenItIsUsedAgain) {
  TestProject game;
  game.project.Rebind<IRewardIconsViewManager>().To<NamedIcons>();
  Object& window = game.world.Create("Window");
  Object& rewards = game.world.Create("Rewards", &window);
  auto& number = window.Add<Text>();
  auto& popup =
      static_cast<BaseOpenLevelPopup&>(window.Add(ClassInfo::Of<BaseOpenLevelPopup>(), [&](Component& component) {
        game.project.Inject(component);
        auto& popup = static_cast<BaseOpenLevelPopup&>(component);
        popup.levelLabel = number;
        popup.rewardsContainer = rewards;
      }));
  for (const int index : {4, 5}) {
    MapLevelViewEntity level;
    level.LevelConfigEntity = std::make_shared<MapLevelConfigEntity>();
    level.LevelConfigEntity->Index = index;
    level.RewardId = "level_" + std::to_string(index);
    popup.Reset();
    InitWith(popup, level);
    EXPECT_EQ(number.text, std::to_string(index));
    game.world.Step(0.02);
    ASSERT_EQ(rewards.ChildCount(), 1u);
    EXPECT_EQ(rewards.Child(0).name, level.RewardId);
  }
}

}  // namespace
}  // namespace lumora
