#include <gmock/gmock.h>

#include "modules/debug_options/item_options.h"
#include "modules/debug_options/level_options.h"
#include "modules/debug_options/puzzle_options.h"
#include "modules/debug_options/reward_options.h"
#include "modules/debug_options/scene_tools.h"
#include "modules/debug_options/system_options.h"
#include "modules/level_progress/game_level_manager.h"
#include "modules/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

ModuleLibrary InventoryModule();

namespace {

using testing::ElementsAre;

class DebugOptionsTest : public testing::Test {
 protected:
  DebugOptionsTest() {
    InitSdk();
    game.project.Rebind<IPlayerProfileManager>().Instance(profile);
  }
  template <class Group>
  void Add() {
    groups.push_back(game.project.Make<Group>());
    groups.back()->Initialize();
  }

  TestProject game{{InventoryModule()}};
  const std::shared_ptr<KeptProfile> profile = std::make_shared<KeptProfile>();
  DebugOptions& panel = game.world.Use<DebugOptions>();
  std::vector<std::shared_ptr<OptionsGroup>> groups;
};

TEST_F(DebugOptionsTest, ANewLevelTakesTheLaterOnesBackWhenThePanelCloses) {
  const std::vector<int> won{0, 1, 2, 3, 4};
  struct {
    std::vector<int> won;
    std::string shown, entered;
    std::vector<int> left;
  } const cases[] = {
      {won, "5", "1", {}},
      {won, "5", "3", {0, 1, 2}},
      {won, "5", "7", {0, 1, 2, 3, 4, 6}},
      {won, "5", "0", won},
      {won, "5", "-3", won},
      {won, "5", "5", won},
      {{4, 2}, "3", "3", {4, 2}},  // the last one counts, and
                                   // closing alone changes nothing
      {{}, "1", "2", {1}},
  };
  Add<LevelOptions>();
  for (const auto& each : cases) {
    auto& collections = profile->GetOrEmpty<GameFieldPlayerProfile>()->GameFieldPlayerProfileEntity.CompletedLevels;
    collections = {{"event", {9}}, {"main", each.won}};
    panel.SetVisible(true);
    EXPECT_EQ(panel.Read("Story Builder", "ZudaDerLevel"), each.shown);
    panel.Write("Story Builder", "ZudaDerLevel", each.entered);
    panel.SetVisible(false);
    EXPECT_EQ(collections[1].Indexes, each.left) << each.entered;
    EXPECT_THAT(collections[0].Indexes, ElementsAre(9));
  }
  EXPECT_EQ(profile->saves, 0);
}

TEST_F(DebugOptionsTest, WithoutAProfileNoLevelIsTaken) {
  Add<LevelOptions>();
  panel.SetVisible(true);
  panel.Write("Story Builder", "ZudaDerLevel", "4");
  EXPECT_EQ(panel.Read("Story Builder", "ZudaDerLevel"), "-1");
  panel.SetVisible(false);
  EXPECT_FALSE(profile->Get<GameFieldPlayerProfile>());
}

TEST_F(DebugOptionsTest, ItemsAreGrantedAndTakenAwayButNeverBelowNone) {
  const auto transactions = [&] { return game.project.Get<IItemsManager>()->TransactionEntities().size(); };
  Add<ItemOptions>();
  panel.Run("All items", "+5");
  EXPECT_EQ(transactions(), 0u) << "there is no list until the panel has shown it";

  EXPECT_EQ(panel.Read("Items", "Category"), "Currency");
  EXPECT_EQ(panel.Read("Items", "Item"), "Coin");
  EXPECT_THAT(panel.Find("Items", "Item")->choices(), ElementsAre("Coin", "Crystal", "Star"));
  panel.Write("Items", "Item", "Star");
  panel.Run("Items", "0");
  const size_t before = transactions();
  panel.Run("Items", "0");
  EXPECT_EQ(transactions(), before);
  for (const auto& [change, amount] : {std::pair("+50", "50"), {"-5", "45"}, {"-50", "0"}, {"+1000", "1000"}}) {
    panel.Run("Items", change);
    EXPECT_EQ(panel.Read("Items", "Amount"), amount) << change;
  }

  panel.Write("Items", "Category", "MiniGame");
  EXPECT_EQ(panel.Read("Items", "Item"), "ShellGame") << "the third item is not there any more";
  panel.Run("All items", "0");
  panel.Run("All items", "+5");
  EXPECT_EQ(panel.Read("Items", "Amount"), "5");
  panel.Write("Items", "Category", "Other");
  EXPECT_EQ(panel.Read("Items", "Amount"), "5");
}

TEST_F(DebugOptionsTest, BoostersOfEachKindComeAndGo) {
  const auto amounts = [&] {
    std::vector<int> amounts;
    using Goods = QVInventoryItemsGenerated;
    for (const Guid& booster : {Goods::RocketPreGameBooster_Id, Goods::BombPreGameBooster_Id,
                                Goods::LightbulbPreGameBooster_Id, Goods::PlusXMovesPreGameBooster_Id})
      amounts.push_back(game.project.Get<IInventoryManager>()->AmountOf(booster));
    return amounts;
  };
  Add<PuzzleOptions>();
  const std::vector<int> before = amounts();
  panel.Run("Zudader cheats", "AddPregameBoosters");
  for (size_t i = 0; i < before.size(); ++i) EXPECT_EQ(amounts()[i], before[i] + 1);
  panel.Run("Zudader cheats", "RemovePregameBoosters");
  EXPECT_THAT(amounts(), testing::Each(0));
}

TEST_F(DebugOptionsTest, TimeRunsAsFastAsIsChosen) {
  Add<SystemOptions>();
  EXPECT_EQ(panel.Read("Utils", "TimeScaleSp"), "Normal");
  EXPECT_TRUE(panel.Write("Utils", "TimeScaleSp", "SpeedUpX4"));
  EXPECT_EQ(game.world.clock.scale, 4);
  EXPECT_FALSE(panel.Write("Utils", "TimeScaleSp", "SpeedUpX8"));
  EXPECT_EQ(panel.Read("Utils", "TimeScaleSp"), "SpeedUpX4");
}

TEST_F(DebugOptionsTest, ErrorsOnPurposeAreLogged) {
  Add<SystemOptions>();
  panel.Run("Utils", "ThrowException");
  panel.Run("Utils", "LogError");
  EXPECT_THAT(game.errors, ElementsAre(testing::HasSubstr("Test exception"), "Test error log"));
}

struct SceneTools : testing::Test {
  SceneTools() {
    tool.slider = world.Create("Slider").Add<Slider>();
    tool.slider->min = -3;
    tool.slider->max = 3;
    tool.slider->onChanged.On([this](float value) { tool.SetScale(value); }).Forever();
    tool.label = world.Create("Label").Add<Text>();
    world.Step(0.02);
  }
  static World& LookedAt(World& world) {
    world.isPlaying = false;
    return world;
  }
  World world;
  TimeScaleSlider& tool = LookedAt(world).Create("Tool").Add<TimeScaleSlider>();
};

TEST_F(SceneTools, ASliderDoublesTheSpeedOfTimeAndADoubleClickResetsIt) {
  tool.slider->SetValue(2);
  EXPECT_EQ(world.clock.scale, 4);
  EXPECT_EQ(tool.label->text, "4.00");
  const double start = world.clock.real;
  const auto alphaAfter = [&](double seconds) {
    while (world.clock.real < start + seconds - 0.001) world.Step(0.005);
    return tool.label->color.a;
  };
  EXPECT_EQ(alphaAfter(0.7), 1);
  EXPECT_NEAR(alphaAfter(0.875), 0.5, 0.05);
  EXPECT_EQ(alphaAfter(1.1), 0);

  tool.Click();
  world.Step(0.3);
  tool.Click();
  EXPECT_EQ(world.clock.scale, 4) << "too slow";
  world.Step(0.1);
  tool.Click();
  EXPECT_EQ(world.clock.scale, 1);
  EXPECT_EQ(tool.slider->value, 0);
}

TEST_F(SceneTools, TheSliderTakesItselfOutOfTheGame) {
  world.isPlaying = true;
  const Ref<Object> object = world.Create("Tool");
  object->Add<TimeScaleSlider>().slider = tool.slider;
  world.Step(0.02);
  EXPECT_FALSE(object);
}

TEST_F(SceneTools, ATouchIsHeardBeforeItEnds) {
  int clicks = 0;
  auto& handler = world.Create("Button").Add<HandleClick>();
  handler.onClick.On([&] { ++clicks; }).Forever();
  handler.PointerDown({});
  EXPECT_EQ(clicks, 1);
}

}  // namespace
}  // namespace lumora
