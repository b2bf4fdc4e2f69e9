#include "modules/puzzle/win_popup.h"

#include <gtest/gtest.h>

#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "framework/silent_audio.h"
#include "modules/level_map/testing.h"
#include "modules/testing.h"

namespace lumora {
namespace {

struct OneCoin : IRewardIconsViewManager {
  explicit OneCoin(World& world) : world(world) {}
  std::vector<Object*> GetReward(const std::string&) override { return {&world.Create("Coin")}; }
  World& world;
};

TEST(WinPopup, ShowsTheRewardOnlyWhereItIsPaid) {
  World world;
  FewLevels levels(2);
  const auto progress = std::make_shared<WonLevels>(levels);
  progress->won = {1};
  const auto project = Container::New();
  project->Bind<SignalBus>().Instance(std::make_shared<SignalBus>());
  project->Bind<IAudioManager>().Instance(std::make_shared<SilentAudio>());
  project->Bind<ILevelManager>().Instance(progress);
  project->Bind<IRewardIconsViewManager>().Instance(std::make_shared<OneCoin>(world));
  const auto popups = std::make_shared<NotedPopups>();
  project->Bind<IPopupViewManager>().Instance(popups);
  project->Bind<IAssetsManagerAsync>().Instance(std::make_shared<NoAssets>());
  PopupOpener opener;
  project->Inject(opener);

  for (const Level& level : levels.levels) {
    auto& popup = AddInjected<ZudaDerWinPopupView>(*project, world.Create("WinPopup"));
    popup.rewardsContainer = world.Create("Rewards", &popup.Owner());
    ZudaDerWinPopupViewEntity won;
    won.LevelConfigEntity = level;
    opener.Open<ZudaDerWinPopupView>(won);
    popup.Init(popups->opened.back());
    EXPECT_EQ(popup.rewardsContainer->ChildCount(), level->levelId.Index == 1 ? 0u : 1u);
  }
}

}  // namespace
}  // namespace lumora
