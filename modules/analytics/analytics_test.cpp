/*
 * Fires the game's signals at both analytics modules and checks the events that reach the SDK. The
 * base fixture subscribes to the analytics controller and keeps the id and fields of the last
 * event, while a counter shows whether one was sent at all. LevelAnalytics adds an opened level,
 * so its tests start in the middle of an attempt. Faults that the trackers log are read from the
 * project's list of errors. The last test goes past the trackers and submits events to the manager
 * by name.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "framework/contracts/customization.h"
#include "framework/contracts/level_analytics.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/shop.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "framework/testing.h"
#include "modules/testing.h"
#include "puzzle/features/bonuses/combinations.h"
#include "puzzle/features/obstacles/mobile_blocker.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/pieces/obstacles/crate_and_ore.h"
#include "puzzle/view/level_end.h"
#include "puzzle/view/match3_controller.h"
#include "sdk/session/analytics/analytics_controller.h"
#include "story/missions/mission_models.h"
#include "story/missions/progress/story_profile.h"
#include "story/ui/journal/task_entities.h"

namespace lumora {

// Declared by hand and defined in the modules' own sources, so a renamed function shows up only
// when linking.
ModuleLibrary AnalyticsModule();
ModuleLibrary BrackwaterAnalyticsModule();

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// Gives out whatever list a test puts into it; empty until then, as for a journal that knows no
// task.
struct TasksOfStory : PlaceholderTasksManager {
  std::vector<Task> GetAllTasks() override { return tasks; }
  std::vector<Task> tasks;
};

// Both modules, and the events that they hand to the SDK.
class AnalyticsModules : public testing::Test {
 protected:
  // The Board library brings the signal of a level that is set up, which the levels tracker
  // listens to.
  AnalyticsModules()
      : game({Library<OnZudaDerLevelInitedSignal>("Board"), AnalyticsModule(), BrackwaterAnalyticsModule()}) {
    InitSdk();
    // The SDK has to be started before its controller is fetched. Each event overwrites the last
    // one, so a test that fires several must look at Told in between.
    listening = game.sdk.Get<AnalyticsController>().OnAnalyticsEventPreAdded.On(
        [this](int64_t id, const AnalyticsCustomVariables& fields) {
          ++events;
          eventId = id;
          told = fields;
        });
  }
  // A field of the last event; nothing when it has none.
  std::string Told(const std::string& field) const {
    // A missing field and one without a value both read as empty text, so tests can join several
    // fields into one string.
    const GenericVariable* const variable = told.TryGetVariable(field);
    return variable && variable->HasValue() ? variable->Text() : "";
  }

  TestProject game;
  Subscription listening;
  int events = 0;
  int64_t eventId = 0;
  AnalyticsCustomVariables told;
};

// --- levels

class LevelAnalytics : public AnalyticsModules {
 protected:
  LevelAnalytics() {
    // The same version as in the signal below. The end event takes it from the config, the others
    // from the signal that opened the level.
    config->Version = 3;
    game.Fire(OnZudaDerLevelOpenedSignal{7, 3, 20});
  }
  void Begin(std::vector<std::shared_ptr<puzzle::QuestTargetBase>> goals) {
    const std::shared_ptr level = puzzle::GenerateTestLevel("TopCenterGeneratorRocksLevel_3x3");  // with one crate
    // Swaps the goals before the signal is fired, because the tracker reads them from the level
    // while handling it.
    level->QuestTargets = std::move(goals);
    game.Fire(OnZudaDerLevelInitedSignal{level});
  }
  // One number serves as both the lowest and the average frame rate.
  void Lose(float framesPerSecond = 60) { game.Fire(OnLevelFailedSignal{7, config, framesPerSecond, framesPerSecond}); }

  const std::shared_ptr<puzzle::GameBoardCollectableTarget> red =
      std::make_shared<puzzle::ColorPieceCollectedTarget>(10, puzzle::ChipMatching::Red);
  const std::shared_ptr<puzzle::GameBoardCollectableTarget> crates = std::make_shared<puzzle::CrateCollectedTarget>(1);
  const std::shared_ptr<ZudaDerLevelConfigEntity> config = std::make_shared<ZudaDerLevelConfigEntity>();
};

TEST_F(LevelAnalytics, NameTheGoalsByTheirPlaces) {
  Begin({red, crates});
  EXPECT_EQ(eventId, 100);
  EXPECT_EQ(Told("targetType"), "{\n  \"1\": \"Red_target\",\n  \"2\": \"crate_target\"\n}");
  EXPECT_EQ(Told("targetGoal"), "{\n  \"1\": 10,\n  \"2\": 1\n}");
  // Only the crate has strength. The colour goal is left out, but the crate keeps place 2, so the
  // numbers agree with the other texts.
  EXPECT_EQ(Told("targetStrengthGoal"), "{\n  \"2\": 1\n}");
  EXPECT_EQ(Told("movesAvailable"), "20");
  // The start event tells of goals only; progress is not described, and the field is absent.
  EXPECT_EQ(Told("bonusesCreated"), "");

  game.Fire(OnLevelStrengthDecreaseSignal{1, TypeName<CrateObstacleTier>()});
  // The tier is known, but its goal is not in this level: nothing is counted and no error is
  // logged.
  game.Fire(OnLevelStrengthDecreaseSignal{2, TypeName<GoldenOreTier>()});  // none of the goals
  Lose();
  EXPECT_EQ(Told("targetStrengthCollected"), "{\n  \"2\": 1\n}");
  EXPECT_EQ(Told("targetCollected"), "{\n  \"1\": 0,\n  \"2\": 0\n}");
  // An empty object, not an absent field: the end event does describe progress, and no bonus was
  // made.
  EXPECT_EQ(Told("bonusesCreated"), "{}");
  EXPECT_THAT(game.errors, IsEmpty());
}

TEST_F(LevelAnalytics, TellOfGoalsThatTheLevelDoesNotHave) {
  // Red appears twice, and the first amount, 10, is kept. The rocket goal has no report key and is
  // passed over without an error.
  Begin({red, std::make_shared<puzzle::RocketCollectTarget>(1),
         std::make_shared<puzzle::ColorPieceCollectedTarget>(5, puzzle::ChipMatching::Red)});
  EXPECT_EQ(Told("targetGoal"), "{\n  \"1\": 10\n}");
  const auto collect = [this](const puzzle::QuestTargetBase* target) {
    const puzzle::ChipCollectedResult result{.Target = target};
    // The result carries a bare pointer, so the target has to live until Fire is done.
    game.Fire(OnLevelTargetCompleteSignal{std::make_shared<puzzle::ChipCollectedResult>(result)});
  };
  const puzzle::RocketCollectTarget rockets(1);
  const puzzle::TicketCollectedTarget tickets(1);
  // A target without a key gives only a warning, which is not among the errors checked below.
  collect(&rockets);
  // Tickets do have a key, but this level has no such goal, so this is an error.
  collect(&tickets);
  game.Fire(OnLevelTargetCompleteSignal{});
  EXPECT_THAT(game.errors, ElementsAre("it seems we have several the same types of quest target for level 7 version: 3",
                                       "OnLevelTargetComplete: can't find data for key: ticket_target",
                                       "it must be type ChipCollectedResult passe to OnLevelTargetCompleteSignal"));
}

TEST_F(LevelAnalytics, CountEachFallOfTheMovesOnceAndNoRise) {
  Begin({red});
  // From 20 to 18 counts as one move, although two are gone, and from 18 to 0 as the second.
  for (const int moves : {18, 0}) game.Fire(OnLevelMovesChangedSignal{moves});
  for (int purchase = 1; purchase <= 2; ++purchase) {
    // Comes before the moves go up, so that the purchase can report the 0 that were left and not
    // the 5 just bought.
    game.Fire(OnLevelContinueAfterOOMSignal{});
    // A rise is no move. The fall back to 0 at the end of each round is one, which makes 2 + 2 =
    // 4.
    game.Fire(OnLevelMovesChangedSignal{5});
    game.Fire(OnLevelBuyExtraMovesSignal{nullptr, 5});
    EXPECT_EQ(eventId, 103);
    EXPECT_EQ(Told("purchaseCount") + Told("movesAvailable") + Told("movesAdded"), std::to_string(purchase) + "05");
    game.Fire(OnLevelMovesChangedSignal{0});
  }
  Lose();
  EXPECT_EQ(Told("movesTaken"), "4");
  EXPECT_EQ(Told("movesAvailable"), "") << "of a lost one";

  // Opening the same level again starts a new attempt with the count back at zero.
  game.Fire(OnZudaDerLevelOpenedSignal{7, 3, 20});
  Lose();
  EXPECT_EQ(Told("movesTaken"), "0");
}

TEST_F(LevelAnalytics, TellBonusesApartByTheirExactClass) {
  using namespace puzzle;
  const auto create = [this](const std::string& type) { game.Fire(OnBonusCreatedSignal{type}); };
  create(ClassOf<RocketBonusComponent>().fullName);
  create(ClassOf<BombPlusBombBonusComponent>().fullName);
  create(ClassOf<RocketBonusComponent>().fullName);
  // An unknown class is not counted and leaves no trace in the texts below.
  create("Confetti");
  game.Fire(OnBonusActivatedSignal{ClassOf<BombBonusComponent>().fullName});
  // Asks through the project's interface, which shows that it leads to the same tracker that heard
  // the signals.
  const auto level = game.project.Get<IAnalyticsLevelsTracker>()->GetCurrentLevelPaymentsAnalyticsData();
  // Rocket stands first because it was made first: the counts keep the order of their first
  // appearance, not that of the alphabet.
  EXPECT_EQ(level.BonusesCreated, "{\n  \"rocket_bonus\": 2,\n  \"bomb_plus_bomb_bonus\": 1\n}");
  EXPECT_EQ(level.EffectsActivated, "{\n  \"bomb_bonus\": 1\n}");
  EXPECT_EQ(level.Level, 7);
}

TEST_F(LevelAnalytics, CutFrameRatesAndKeepToThePuzzle) {
  // 59.876 becomes 59.87 and 30.999 becomes 30.99, where rounding would give 59.88 and 31. A whole
  // number stays as it is.
  for (const auto& [rate, cut] : {std::pair(59.876f, 59.87f), {30.999f, 30.99f}, {30.f, 30.f}}) {
    Lose(rate);
    EXPECT_FLOAT_EQ(std::stof(Told("minFPS")), cut);
  }
  const int before = events;
  // The plain base config belongs to no puzzle level, so this end is not reported.
  game.Fire(OnLevelCompletedSignal{7, std::make_shared<BaseLevelConfigEntity>()});
  EXPECT_EQ(events, before);
}

// --- the others

TEST_F(AnalyticsModules, OfMissionsTellThoseThatThePlayerStarts) {
  const auto tasks = std::make_shared<TasksOfStory>();
  const auto profile = std::make_shared<KeptProfile>();
  game.project.Rebind<ITasksManager>().Instance(tasks);
  game.project.Rebind<IPlayerProfileManager>().Instance(profile);
  // This counter is expected back as engageCounter.
  profile->GetOrEmpty<StoryProgressPlayerProfile>()->MissionsCompleteCounter["dig"] = 4;
  const auto mission = [](MissionType type, RepeatableMissionModel repeats) {
    const auto model = std::make_shared<MissionCommonModel>("dig");
    model->AddSubModel(MissionConcreteModel{.MissionType = type});
    model->AddSubModel(repeats);
    return model;
  };
  // Seconds that are told in whole minutes, cut: 600 gives 10, while 90 and 119.9 both give 1.
  const RepeatableMissionModel often{true, 600, 90}, once{false, 600, 119.9f};

  game.Fire(OnMissionStartedSignal{mission(MissionType::AutoRunning, often)});
  game.Fire(OnMissionCompletedSignal{mission(MissionType::AutoRunning, often)});
  // A mission that runs by itself is reported neither at its start nor at its end.
  EXPECT_EQ(events, 0);

  game.Fire(OnMissionStartedSignal{mission(MissionType::ManualActivation, often)});
  EXPECT_EQ(Told("missionId"), "-dig") << "no chapter has been told of";
  EXPECT_EQ(Told("isRepeatable") + ' ' + Told("cooldownTime") + ' ' + Told("timeLimit") + ' ' + Told("engageCounter"),
            "1 10 1 4");

  // The chapter signal sets the first half of the mission id: "-dig" turns into "yard-dig".
  game.Fire(OnAllMissionForChapterUpdatedSignal{std::make_shared<MissionCommonModel>("yard")});
  const OnMissionCompletedSignal done{mission(MissionType::ManualActivation, once), nullptr, 59, 31};
  game.Fire(done);
  // The event still goes out with its id, while the other three fields stay empty.
  EXPECT_EQ(Told("missionId") + Told("missionType") + Told("minFPS") + Told("isRepeatable"), "yard-dig")
      << "the journal does not know it";
  const auto task = std::make_shared<TaskEntity>();
  task->TaskId = "dig";
  task->HasDecorations = task->CountProgress = true;
  // The plain entity in front shows that the search passes over tasks of another kind.
  tasks->tasks = {std::make_shared<BaseTaskEntity>(), task};
  game.Fire(done);
  EXPECT_EQ(Told("missionType"), "2");
  EXPECT_EQ(std::stod(Told("minFPS")), 31);
  // Reads as 0, nothing and 1: a mission that does not repeat has no cooldown, though its model
  // holds 600.
  EXPECT_EQ(Told("isRepeatable") + Told("cooldownTime") + Told("timeLimit"), "01");
}

TEST_F(AnalyticsModules, ComplainOfAMiniGameWithoutAnEndAndAShopWithoutAReason) {
  struct EmptyShop : IShopOfferSelector {
    ShopDataEntity GetShopData() override { return {}; }
  };
  game.project.Bind<IShopOfferSelector>().To<EmptyShop>();
  // A start without its info is ignored silently; only the exit and the shop below leave an error.
  game.Fire(LoadMiniGameSceneSignal{});
  game.Fire(ExitMiniGameSceneSignal{});
  game.Fire(OpenShopSignal{});
  EXPECT_EQ(events, 0);
  EXPECT_THAT(game.errors,
              ElementsAre("AnalyticsBonusGameTracker -> info.GameResult == null",
                          "[AnalyticsShopViewTracker] shopOpenData is null, can't send shopView analytics"));
}

TEST_F(AnalyticsModules, NumberWhatThePlayerDoesWithAChest) {
  using enum ChestResponseSignal::ActionType;
  // The expected text holds chest type, action type and chest action. Receiving a chest has an
  // action type of its own and no chest action, hence the blank at the end. An unknown chest is
  // told as -1.
  const struct {
    const char* chest;
    ChestResponseSignal::ActionType answer;
    const char* told;
  } cases[] = {{"TutorialChest", StartTimer, "0 4 1"},
               {"BronzeChest", OpenNow, "1 4 2"},
               {"SilverChest", Forfeit, "2 4 3"},
               {"SilverChest", ReceiveChest, "2 1 "},
               {"Barrel", OpenNow, "-1 4 2"}};
  for (const auto& [chest, answer, expected] : cases) {
    game.Fire(ChestResponseSignal{chest, answer});
    EXPECT_EQ(Told("chestType") + ' ' + Told("actionType") + ' ' + Told("chestAction"), expected);
  }
}

TEST_F(AnalyticsModules, TellOfRemindersAndTheirAnswers) {
  for (const bool accepts : {true, false}) {
    game.Fire(
        LocalNotificationSoftPromptDismissedSignal{accepts, LocalNotificationsRequestPromptSource::AfterChestPEF});
    EXPECT_EQ(eventId, 111);
    // Joined from the answer, 1 or 0, and the source, which is 2 in both rounds.
    EXPECT_EQ(Told("isAccepted") + Told("promptSource"), accepts ? "12" : "02");
  }
  game.Fire(LocalNotificationLoginSignal{LocalNotificationsLoginType::EnteredWithinConfiguredTimeFromNotification,
                                         LocalNotificationsLoginPromptSource::Chest});
  EXPECT_EQ(eventId, 112);
  EXPECT_EQ(Told("loginType") + Told("promptSource"), "22");
}

// --- events by name

TEST_F(AnalyticsModules, SubmitEventsByName) {
  const auto manager = game.project.Get<IAnalyticsManager>();
  // Gives either a summary of the event sent or the message of the refusal, so that both cases
  // compare as text. Exceptions of other types pass through and fail the test.
  const auto log = [&](const std::string& event, std::vector<std::shared_ptr<BaseAnalyticsDataEntity>> data) {
    try {
      manager->Log({event, std::move(data)});
    } catch (const std::out_of_range& refusal) {
      return std::string(refusal.what());
    }
    return "sent " + std::to_string(eventId) + ": " + told.Text();
  };
  const auto value = [](const std::string& key, auto value) {
    // The type of the value picks the entity's type: 5 makes one of int, 5.f one of float. The
    // refusals below depend on that difference.
    return std::make_shared<AnalyticsDataEntity<decltype(value)>>(key, value);
  };
  log("Analytics_Event_1", {value("CustomAttribute", 5)});
  const AnalyticVariable* const sent = told.Variables.Find("CustomAttribute");
  ASSERT_TRUE(sent);
  EXPECT_EQ(eventId, 100);
  EXPECT_EQ(sent->ColumnName, "int1");
  // The int arrives widened to 64 bits, in the first integer column.
  EXPECT_EQ(sent->Variable, GenericVariable{Int64Variable(5)});

  log("Analytics_Event_1", {});
  EXPECT_EQ(events, 2);
  // An event without data is sent all the same, and nothing of the previous one lingers in it.
  EXPECT_TRUE(told.Variables.Empty());
  EXPECT_EQ(log("Party", {}), "For event Party id wasn't found");
  // The name of a local event is refused with the same message as an unknown one.
  EXPECT_EQ(log("Local_Event_1", {value("SomeIntValue", 1)}), "For event Local_Event_1 id wasn't found");
  EXPECT_EQ(log("Analytics_Event_1", {value("CustomAttribute", 5.f)}), "");
  EXPECT_NE(log("Analytics_Event_1", {value("Weather", 5.f)}), "") << "its place is looked for first";
  // Still two: none of the four refused calls sent anything.
  EXPECT_EQ(events, 2);
}

}  // namespace
}  // namespace lumora
