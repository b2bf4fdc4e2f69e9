#include "modules/level_progress/game_level_manager.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "modules/level_map/testing.h"
#include "modules/testing.h"

namespace lumora {

ModuleLibrary LevelProgressModule();

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class LevelProgress : public testing::Test {
 protected:
  LevelProgress() {
    game.project.Rebind<IRepository<BaseLevelConfigEntity>>().Instance(all);
    game.project.Bind<IRewardManager>().Instance(rewards);
    game.project.Rebind<IPlayerProfileManager>().Instance(profile);
    for (const int index : {2, 1, 3, 5, 6}) Add(index);
    manager = game.project.Get<ILevelManager>();
  }
  Level Add(int index, const std::string& context = "main") {
    auto level = std::make_shared<BaseLevelConfigEntity>();
    level->levelId = {index, context};
    level->RewardId = "reward" + std::to_string(index);
    all->levels.push_back(level);
    return level;
  }
  void Complete(int index) {
    for (const Level& level : all->levels)
      if (level->levelId == LevelId{index}) manager->CompleteLevel(level);
  }
  std::string Current() {
    return std::to_string(manager->GetCurrentLevel()->levelId.Index) + " as number " +
           std::to_string(manager->GetCurrentLevelIndex());
  }

  std::shared_ptr<FewLevels> all = std::make_shared<FewLevels>(0);
  std::shared_ptr<PaidPools> rewards = std::make_shared<PaidPools>();
  std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  TestProject game{{CustomRandomModule(), LevelProgressModule()}};
  std::shared_ptr<ILevelManager> manager;
};

TEST_F(LevelProgress, FollowsTheLevelThatWasWonLast) {
  EXPECT_EQ(Current(), "1 as number 1");
  Complete(1);
  EXPECT_EQ(Current(), "2 as number 2");
  Complete(5);
  EXPECT_EQ(Current(), "6 as number 5");
  Complete(2);
  EXPECT_EQ(Current(), "3 as number 3");
  Complete(5);  // again: nothing changes
  EXPECT_EQ(Current(), "3 as number 3");
  Complete(3);  // there is no level 4
  EXPECT_EQ(Current(), "3 as number 3");
  EXPECT_TRUE(manager->WasCompletedBefore(manager->GetCurrentLevel()));
  manager->FailLevel(manager->GetCurrentLevel());
  EXPECT_FALSE(manager->WasFailedBefore(manager->GetCurrentLevel())) << "nobody counts defeats";
  EXPECT_FALSE(manager->GetNextLevel(manager->GetCurrentLevel()));
}

TEST_F(LevelProgress, RewardsEachLevelOnce) {
  int signals = 0;
  game.project.Get<SignalBus>()->On<OnLevelRewardGrantedSignal>([&](const auto&) { ++signals; }).Forever();
  for (const int index : {1, 1, 2, 1}) Complete(index);
  EXPECT_THAT(rewards->paid, ElementsAre("reward1", "reward2"));
  EXPECT_EQ(signals, 2);
  EXPECT_EQ(profile->saves, 4);
}

// A file that is damaged comes again: until then nobody may get past a level that he has not won.
TEST_F(LevelProgress, GoesOnByNumberWhenLevelsAreGone) {
  const auto lose = [this](int index) {
    std::erase_if(all->levels, [=](const Level& level) { return level->levelId.Index == index; });
  };
  for (const int index : {1, 2}) Complete(index);
  lose(2);
  EXPECT_EQ(Current(), "3 as number 2");
  lose(3);
  EXPECT_EQ(Current(), "1 as number 1");
  EXPECT_FALSE(manager->GetNextLevel(manager->GetCurrentLevel())) << "the game would go on elsewhere";
}

// As after a mutation or an experiment, which make the repository read its levels again.
TEST_F(LevelProgress, PlaysTheLevelsAsTheyAreConfiguredNow) {
  const Level before = manager->GetCurrentLevel();
  all->levels.clear();
  const Level first = Add(1), second = Add(2);
  first->RewardId = "doubled";
  EXPECT_EQ(manager->GetCurrentLevel(), first);
  EXPECT_EQ(manager->GetNextLevel(before), second);
  manager->CompleteLevel(before);
  EXPECT_THAT(rewards->paid, ElementsAre("doubled"));
  EXPECT_EQ(Current(), "2 as number 2");
}

TEST_F(LevelProgress, AGameWithoutLevelsHasNoCurrentOne) {
  all->levels.clear();
  EXPECT_EQ(manager->GetCurrentLevel(), nullptr);
  EXPECT_EQ(manager->GetCurrentLevelIndex(), 0);
  EXPECT_FALSE(manager->WasCompletedBefore(nullptr));
}

TEST(CompletedLevels, StandByContextInTheOrderOfTheirCompletion) {
  GameFieldPlayerProfileEntity saved;
  saved.AddCompletedLevel({7, "event"});
  saved.AddCompletedLevel({2, ""});
  saved.AddCompletedLevel({1, "main"});
  saved.AddCompletedLevel({2, "main"});
  EXPECT_THAT(saved.GetCompletedLevels(""), ElementsAre(LevelId{2}, LevelId{1}));
  EXPECT_THAT(saved.GetCompletedLevels("event"), ElementsAre(LevelId{7, "event"}));
  EXPECT_THAT(saved.GetCompletedLevels("other"), IsEmpty());
}

}  // namespace
}  // namespace lumora
