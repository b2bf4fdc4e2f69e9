#include "modules/puzzle/scene_loader.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

#include "engine/objects/scenes.h"
#include "framework/testing.h"
#include "modules/level_map/testing.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/view/level_end.h"

namespace lumora {
namespace {

// Nothing waits for the scene: the loading screen would end over the map.
TEST(SceneLoader, TheLevelStandsInTheNextFrameHoweverSlowTheDeviceIs) {
  TestProject game({}, {{"scenes/ZudaDerGameScene.json", R"({"children": [{"name": "sky"}]})"}, {"sky.slow", "blue"}});
  Assets& assets = game.world.Use<Assets>();
  assets.usesThreads = true;
  const auto slowly = [](const AssetFile&) {
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    return std::vector<std::shared_ptr<Asset>>();
  };
  assets.RegisterLoader(".slow", slowly, LoaderUses::FileOnly);
  const auto level = std::make_shared<ZudaDerLevelConfigEntity>();
  level->Match3Level = puzzle::GenerateTestLevel("TopLineGenericLevel_8x8", 7);

  const auto loader = game.project.Make<ZudaDerSceneLoaderViewManager>();
  loader->LoadLevel(level);
  game.Steps(1);
  EXPECT_EQ(game.world.Use<Scenes>().ActiveName(), "ZudaDerGameScene");
}

TEST(SceneLoader, UnpacksThePicturesWhileTheLoadingScreenComesUp) {
  TestProject game({}, {{"scenes/ZudaDerGameScene.json", R"({"children": [{"name": "sky"}]})"}, {"sky.slow", "blue"}});
  std::atomic<int> unpacked = 0;
  Assets& assets = game.world.Use<Assets>();
  assets.usesThreads = true;
  const auto unpack = [&](const AssetFile&) {
    ++unpacked;
    return std::vector<std::shared_ptr<Asset>>();
  };
  assets.RegisterLoader(".slow", unpack, LoaderUses::FileOnly);
  const auto loader = game.project.Make<ZudaDerSceneLoaderViewManager>();
  game.Steps(1);
  EXPECT_EQ(unpacked, 0);
  game.Fire(LevelStartRequestSignal{});
  for (int wait = 0; wait < 5000 && !unpacked; ++wait) {
    game.Steps(1);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(unpacked, 1);
}

// The player may be much further.
TEST(SceneLoader, ALevelThatIsPlayedAgainKeepsItsNumber) {
  TestProject game({}, {{"scenes/ZudaDerGameScene.json", "{}"}});
  const auto levels = std::make_shared<FewLevels>(0);
  for (const int index : {9, 2, 5}) {
    const auto level = std::make_shared<ZudaDerLevelConfigEntity>();
    level->levelId.Index = index;
    level->Match3Level = puzzle::GenerateTestLevel("TopLineGenericLevel_8x8", 7);
    levels->levels.push_back(level);
  }
  game.project.Rebind<IRepository<BaseLevelConfigEntity>>().Instance(levels);
  std::vector<int> numbers;
  const Subscription hearing = game.project.Get<SignalBus>()->On<OnZudaDerLevelOpenedSignal>(
      [&](const auto& signal) { numbers.push_back(signal.LevelNum); });
  const auto loader = game.project.Make<ZudaDerSceneLoaderViewManager>();
  for (const Level& level : levels->levels) {
    loader->LoadLevel(level);
    game.Steps(1);
  }
  EXPECT_EQ(numbers, (std::vector{3, 1, 2}));
}

}  // namespace
}  // namespace lumora
