#include "framework/module_frame/button_signals_factory.h"

#include <gtest/gtest.h>

#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/story.h"
#include "framework/testing.h"

namespace lumora {
namespace {

TEST(ButtonSignals, AreMadeByNameAndCanBeFired) {
  TestProject game;
  std::string chosen;
  auto listening =
      game.project.Get<SignalBus>()->On<StartChoiceSignal>([&](auto& signal) { chosen = signal.ChoiceId; });
  const auto factory = game.project.Get<ButtonSignalsFactory>();
  const AnySignal signal = factory->Create("StartChoiceSignal", {"sofa"});
  EXPECT_EQ(chosen, "");
  EXPECT_EQ(signal.As<ShowHudSignal>(), nullptr);
  EXPECT_EQ(signal.As<StartChoiceSignal>()->ChoiceId, "sofa");
  game.Fire(signal);
  EXPECT_EQ(chosen, "sofa");

  EXPECT_THROW(factory->Create("NoSuchSignal"), std::out_of_range);
  EXPECT_THROW(factory->Create("StartChoiceSignal", {7}), std::invalid_argument);
  EXPECT_THROW(factory->Create("ShowHudSignal", {7}), std::invalid_argument);
}

TEST(ButtonSignals, TellTheirFieldsAsText) {
  TestProject game;
  const auto text = [&](const char* name, const std::vector<std::any>& values = {}) {
    return game.project.Get<ButtonSignalsFactory>()->Create(name, values).Text();
  };
  EXPECT_EQ(text("MapRequestSignal"), "MapRequestSignal ()");
  EXPECT_EQ(text("OnLevelFailedSignal", {3, Level(), 29.9f}),
            "OnLevelFailedSignal (LevelNum: 3, LevelConfig: null, MinFps: 29.9, AvgFps: 0)");
  EXPECT_EQ(text("OnRelicTrailsVisibleSignal", {true}), "OnRelicTrailsVisibleSignal (IsVisible: True)");
  EXPECT_EQ(text("ChestResponseSignal", {"Gold"}), "ChestResponseSignal (ChestType: Gold, ChestAction: OpenNow)");
  EXPECT_EQ(text("OnExecutorExecuteSignal", {"Tap"}),
            "OnExecutorExecuteSignal (ExecutorType: Tap, ExecutorData: null)");
  EXPECT_EQ(SignalText(OnChestUnlockWaitStarted{2}),
            "OnChestUnlockWaitStarted (ChestIndex: 2, ChestGuid: 00000000-0000-0000-0000-000000000000)");
}

}  // namespace
}  // namespace lumora
