/*
 * Checks which map tutorials the triggers ask for when tasks, loadings, missions and the season
 * change. The fakes share one Around, bound as a single instance: a test sets tasks, goods and
 * progress there, After fires a signal at the game, and the ids noted by TryToShowTutorial come
 * back in their order. Further tests call a tutorial chain directly, run the real tutorial manager
 * in a small story up to the click that ends a tutorial, and look at the names under which the
 * tutorial bundles are found.
 */
#include <gmock/gmock.h>

#include <map>
#include <set>

#include "engine/assets/content.h"
#include "engine/device/input.h"
#include "engine/objects/template.h"
#include "framework/cache/scene_objects_cache.h"
#include "framework/contracts/assets.h"
#include "framework/placeholders/game_module_placeholders.h"
#include "modules/chests/testing.h"
#include "modules/map_tutorials/map_tutorials_commands.h"
#include "modules/map_tutorials/season_triggers.h"
#include "modules/map_tutorials/story_triggers.h"
#include "modules/testing.h"
#include "modules/tutorial_engine/map_tutorial_manager.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/testing.h"
#include "story/ui/journal/task_entities.h"
#include "ui/hud/trophies.h"

namespace lumora {

ModuleLibrary TasksModule();
ModuleLibrary TutorialEngineModule();
ModuleLibrary MapTutorialsModule();

namespace {

using testing::ElementsAre;
using testing::IsEmpty;
using Item = QVInventoryItemsGenerated;

// What the triggers look at, and what they ask for.
struct Around {
  std::map<std::string, TaskStatus> tasks;  // "chapter/task"
  std::map<Guid, int> goods;
  bool hasLantern = false;
  std::shared_ptr<TaskEntity> hearth = std::make_shared<TaskEntity>();

  bool isPlaying = false;
  std::set<std::string> completed;
  std::vector<std::string> asked;
};

struct KnownTasks final : PlaceholderTasksManager {
  void Inject(Injector& needs) { needs(around); }
  // A task that the test has not listed counts as unknown: the answer is false and status stays
  // untouched, which is not the same as a task that is Locked.
  bool GetStatusOfTask(const std::string& chapter, const std::string& task, TaskStatus& status) override {
    const auto found = around->tasks.find(chapter + '/' + task);
    if (found == around->tasks.end()) return false;
    status = found->second;
    return true;
  }
  std::vector<Task> GetAllTasks() override { return {around->hearth}; }
  std::shared_ptr<Around> around;
};

struct OwnedGoods final : PlaceholderInventoryManager {
  void Inject(Injector& needs) { needs(around); }
  // Goods that no test has set are added by operator[] with an amount of 0, so a trigger gets an
  // item for every id here and never an empty optional.
  std::optional<BaseInventoryItemEntity> GetItem(const Guid& id) override {
    return BaseInventoryItemEntity{id, around->goods[id]};
  }
  std::shared_ptr<Around> around;
};

struct LanternSeason final : IRelicTrailsManager {
  void Inject(Injector& needs) { needs(around); }
  bool IsTutorialCondition() override { return around->hasLantern; }
  std::shared_ptr<Around> around;
};

struct NotedTutorials final : PlaceholderMapTutorialsManager {
  void Inject(Injector& needs) { needs(around); }
  bool TutorialInPlaying() override { return around->isPlaying; }
  // Notes the wish and nothing more. Neither isPlaying nor completed changes, so a test that wants
  // a tutorial to play or to be done has to say so itself.
  void TryToShowTutorial(const std::string& id) override { around->asked.push_back(id); }
  bool IsTutorialCompleted(const std::string& id) override { return around->completed.contains(id); }
  // Writes into the test's own set, so that a test can see when a trigger has taken back the
  // progress of a tutorial.
  void ClearTutorialProgress(const std::string& id) override { around->completed.erase(id); }
  std::shared_ptr<Around> around;
};

struct SurroundingsInstaller : BaseProjectInstaller {
  static constexpr int Order = 5;
  void InstallBindings(Container& project) override {
    project.Bind<Around>().ToSelf().Single();
    project.Rebind<ITasksManager>().To<KnownTasks>().Single();
    project.Rebind<IInventoryManager>().To<OwnedGoods>().Single();
    project.Rebind<IChestsManager>().To<KnownChests>().Single();
    project.Rebind<IMissions>().To<LoneMission>().Single();
    project.Rebind<IRelicTrailsManager>().To<LanternSeason>().Single();
    project.Rebind<IMapTutorialsManager>().To<NotedTutorials>().Single();
  }
};

class TutorialTriggers : public testing::Test {
 protected:
  // One slot without a chest. ChestTutorial is not asked for until a test adds a chest beside it.
  TutorialTriggers() { slots = {nullptr}; }
  std::vector<std::string> AfterTaskUpdate() { return After(OnTasksManagerUpdateSignal{}); }
  std::vector<std::string> AfterLoading(const char* reason) {
    return After(OnLoadingCompleteSignal{{reason, nullptr}});
  }
  template <class Signal>
  std::vector<std::string> After(const Signal& signal) {
    game.Fire(signal);
    // Empties the notes for the next call. They are not cleared before firing, so whatever a bare
    // game.Fire has brought about turns up in the next After.
    return std::exchange(around.asked, {});
  }

  // Has to stand before around and slots: both are references into its container, and members are
  // initialized in the order of their declaration.
  TestProject game{{TutorialEngineModule(), MapTutorialsModule(), Library<SurroundingsInstaller>("Surroundings")}};
  Around& around = *game.project.Get<Around>();
  std::vector<std::shared_ptr<KnownChest>>& slots =
      static_cast<KnownChests&>(*game.project.Get<IChestsManager>()).slots;
};

TEST_F(TutorialTriggers, AnswerByTheStoryAndTheGoods) {
  using enum TaskStatus;
  struct Case {
    std::string task;
    TaskStatus status;
    int stars = 0, veggiemites = 0;
    std::set<std::string> completed;
    std::vector<std::string> asked;
  };
  const std::string first = "Region_01_Tutorial_01", play = "Region_01_Tutorial_02", spend = "Region_01_Tutorial_03";
  // While r01_m03 is Available, the second tutorial comes first. Once that is completed, 1 star
  // leads to the third and 0 stars lead back to the second, until the third is completed too.
  // Tutorial 06 is asked for even if it is completed, but at JustCompleted and no longer at
  // Completed.
  const Case cases[] = {
      {"r_01/r01_m02", Locked, 0, 0, {}, {}},
      {"r_01/r01_m02", JustUnlocked, 0, 0, {}, {first}},
      {"r_01/r01_m02", Available, 0, 0, {}, {first}},
      {"r_01/r01_m02", Available, 0, 0, {first}, {}},
      {"r_01/r01_m02", JustCompleted, 0, 0, {}, {}},
      {"r_01/r01_m03", Available, 1, 0, {}, {play}},
      {"r_01/r01_m03", Available, 1, 0, {play}, {spend}},
      {"r_01/r01_m03", Available, 0, 0, {play}, {play}},  // the star is gone: once more
      {"r_01/r01_m03", Available, 0, 0, {play, spend}, {}},
      {"r_01/r01_m06", Available, 0, 0, {}, {"Region_01_Tutorial_04"}},
      {"r_01/r01_m03", JustCompleted, 0, 0, {}, {"Region_01_Tutorial_05"}},
      {"r_01/r01_m04", JustCompleted, 0, 1, {}, {"Region_01_Tutorial_06"}},
      {"r_01/r01_m04", JustCompleted, 0, 1, {"Region_01_Tutorial_06"}, {"Region_01_Tutorial_06"}},
      {"r_01/r01_m04", Completed, 0, 1, {}, {}},
      {"ch_01/stop_the_thief", JustUnlocked, 0, 0, {}, {"NewTaskPlusOutOfMagGlass"}},
      {"ch_01/help_the_woman", Available, 0, 0, {}, {"TasksListPlusBasicChoise"}},
      {"ch_01/help_the_woman", Completed, 0, 0, {}, {}},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(test.task + ' ' + std::to_string(int(test.status)) + ' ' + std::to_string(test.completed.size()));
    // Replaces the state as a whole, so that no row depends on what the one before has left
    // behind.
    around.tasks = {{test.task, test.status}};
    around.goods = {{Item::Star_Id, test.stars}, {Item::Veggiemite_Id, test.veggiemites}};
    around.completed = test.completed;
    EXPECT_EQ(AfterTaskUpdate(), test.asked);
  }
}

TEST_F(TutorialTriggers, AnswerInTheirOrder) {
  // Several triggers have an answer to the same signal. Their order is fixed by the triggers and
  // not by the tasks: the tutorial for r01_m03 comes before the one for r01_m02.
  around.tasks = {{"ch_01/stop_the_thief", TaskStatus::Available},
                  {"r_01/r01_m02", TaskStatus::Available},
                  {"r_01/r01_m03", TaskStatus::JustCompleted}};
  slots.push_back(std::make_shared<KnownChest>());
  EXPECT_THAT(AfterTaskUpdate(), ElementsAre("NewTaskPlusOutOfMagGlass", "Region_01_Tutorial_05",
                                             "Region_01_Tutorial_01", "ChestTutorial"));
  // A tutorial that is playing silences Region_01_Tutorial_01, while the other three are still
  // asked for.
  around.isPlaying = true;
  EXPECT_THAT(AfterTaskUpdate(), ElementsAre("NewTaskPlusOutOfMagGlass", "Region_01_Tutorial_05", "ChestTutorial"));
  around.completed = {"ChestTutorial"};
  EXPECT_THAT(AfterTaskUpdate(), ElementsAre("NewTaskPlusOutOfMagGlass", "Region_01_Tutorial_05"));
}

TEST_F(TutorialTriggers, AfterALevelSpendTheStarOrPlayAgain) {
  EXPECT_THAT(AfterLoading("map"), IsEmpty());
  // No task is listed in this test, so the answer after a loading rests on the completed tutorials
  // and the stars. It also needs the reason "map": the same progress brings nothing after another
  // loading.
  around.completed = {"Region_01_Tutorial_02"};
  EXPECT_THAT(AfterLoading("zudaDer"), IsEmpty());
  around.goods[Item::Star_Id] = 1;
  EXPECT_THAT(AfterLoading("map"), ElementsAre("Region_01_Tutorial_03"));
  around.goods[Item::Star_Id] = 0;
  EXPECT_THAT(AfterLoading("map"), ElementsAre("Region_01_Tutorial_02"));
  // Asking for the second tutorial again has also cleared its progress, through
  // ClearTutorialProgress.
  EXPECT_THAT(around.completed, IsEmpty());
}

TEST_F(TutorialTriggers, TellNobodyToWinTheStarThatHeHasJustSpent) {
  const TransactionEntity::Amounts none;
  // Without this task entity, the same state asks for the second tutorial again, as the table
  // above shows for r01_m03 with 0 stars.
  around.hearth->TaskId = "r01_m03";
  around.tasks = {{"r_01/r01_m03", TaskStatus::Available}};
  around.completed = {"Region_01_Tutorial_02"};
  // The amounts are all empty: that the transaction exists is enough to keep the trigger quiet.
  around.hearth->MissionSinkTransactionEntity = std::make_shared<TransactionEntity>(none, none, none, none);
  EXPECT_THAT(AfterTaskUpdate(), IsEmpty());
  around.hearth->MissionSinkTransactionEntity = nullptr;
  // The list of tasks still says Available here, so it is the status of the entity itself that
  // counts after a loading.
  around.hearth->TaskStatus = TaskStatus::Completed;
  EXPECT_THAT(AfterLoading("map"), IsEmpty());
}

TEST_F(TutorialTriggers, TellOfTheSeasonOnceThePlayerSeesTheMap) {
  LoneMission& mission = LoneMission::Of(game);
  around.hasLantern = true;
  const std::vector<std::string> none, season{"Region_01_RelicTrails_Tutorial_01"};
  // The lantern and the map are there, but the preloader is not done yet. The season waits until
  // its popup has closed as well.
  EXPECT_EQ(AfterLoading("map"), none);
  // Fired without After, so anything it asked for would show up in the next expectation, which
  // therefore covers both signals.
  game.Fire(PreloaderExitFlowParametrizedSignal{});
  EXPECT_EQ(After(OnRelicTrailsDataUpdateSignal{}), none);
  EXPECT_EQ(After(OnPreloaderCompletePopupClosedSignal{}), season);
  EXPECT_EQ(After(OnRelicTrailsDataUpdateSignal{}), season);
  // A running mission holds the season back, even at the signal that a mission is completed, as
  // long as Running still names one.
  mission.running = mission.model;
  EXPECT_EQ(After(OnRelicTrailsDataUpdateSignal{}), none);
  EXPECT_EQ(After(OnMissionCompletedSignal{}), none) << "of an answer";
  mission.running = nullptr;
  EXPECT_EQ(After(OnMissionCompletedSignal{}), season);
  // Leaving the map is remembered: later updates stay without an answer until a loading with the
  // reason "map" comes.
  EXPECT_EQ(AfterLoading("zudaDer"), none);
  EXPECT_EQ(After(OnRelicTrailsDataUpdateSignal{}), none);
  EXPECT_EQ(AfterLoading("map"), season);
  around.hasLantern = false;
  EXPECT_EQ(After(OnRelicTrailsDataUpdateSignal{}), none);
}

TEST_F(TutorialTriggers, CanLeadFromOneTutorialToTheNext) {
  // The chain goes through the missions in their order and names the first tutorial that is not
  // completed: a, then b for m1, then c for m2, and an empty string when none is left.
  AfterMissionTutorialChain chain({{"r_01", "m1", {"a", "b"}}, {"r_01", "m2", {"c"}}});
  // The chain is made by hand and not by the container, so it gets its managers here, before its
  // first call.
  game.project.Inject(chain);
  around.tasks = {{"r_01/m1", TaskStatus::JustCompleted}, {"r_01/m2", TaskStatus::JustCompleted}};
  for (const std::string next : {"a", "b", "c"}) {
    EXPECT_EQ(chain.OnSignalRaised({}), next);
    around.completed.insert(next);
  }
  EXPECT_EQ(chain.OnSignalRaised({}), "");
  // Makes "a" due again, so that the empty answer below can come from isPlaying alone.
  around.completed.clear();
  around.isPlaying = true;
  EXPECT_EQ(chain.OnSignalRaised({}), "");
}

// Replaces the chests and leaves tasks and tutorials to the real modules, unlike
// SurroundingsInstaller.
struct TinyStoryInstaller : BaseProjectInstaller {
  static constexpr int Order = 5;
  void InstallBindings(Container& project) override {
    project.Bind<Around>().ToSelf().Single();
    project.Rebind<IChestsManager>().To<KnownChests>().Single();
    project.Bind<TrophiesManager>().ToSelf().Single();
  }
};

TEST(TutorialTriggersOfAnotherStory, PlayItsTutorials) {
  const TestDataFolder data;
  const std::string manual = R"("Mission Type": "ManualActivation")";
  // A mission that waits to be activated by hand, runs a single action and is done when that
  // completes.
  const auto errand = [&](const std::string& id) {
    return MissionFile(id, manual, R"({"id": "act", "class": "TestActionNode"})",
                       R"(["mission.Start", "act.In"], ["act.Completed", "done.In On Complete"])");
  };
  // The chapter joins its missions in a row: help_the_woman is entered when stop_the_thief has
  // gone out, so the second task depends on the first one being played.
  TestStory story(
      {GraphFile("MainStory", R"({"id": "start", "class": "EventStartNode"}, )" + MacroUse("ch_01"),
                 R"(["start.Start", "ch_01.In"])"),
       ChapterFile("ch_01", "Garden", MacroUse("stop_the_thief") + ',' + MacroUse("help_the_woman"),
                   R"(["mission.Start", "stop_the_thief.In"], ["stop_the_thief.Out", "help_the_woman.In"],
                      ["help_the_woman.Out", "done.In On Complete"])"),
       errand("stop_the_thief"),
       errand("help_the_woman"),
       {"MapTutorialCanvas.json",
        R"({"active": false, "components": [{"class": "Canvas"}, {"class": "Image"}, {"class": "MapTutorialCanvas"}]})"}},
      {TasksModule(), TutorialEngineModule(), MapTutorialsModule(), Library<TinyStoryInstaller>("TinyStory")});
  story.Play();
  Container& project = story.game->project;
  World& world = story.game->world;
  AddEngineContent(world.Use<Assets>());
  // Puts the canvas into the cache under its name before the first tutorial is to be shown.
  project.Get<ISceneObjectsCache>()->Set(
      "MapTutorialCanvas", Instantiate(project, *world.Use<Assets>().Load<Template>("MapTutorialCanvas")));
  const auto manager = project.Get<IMapTutorialsManager>();
  for (const auto& [mission, tutorial] : {std::pair("stop_the_thief", "NewTaskPlusOutOfMagGlass"),
                                          std::pair("help_the_woman", "TasksListPlusBasicChoise")}) {
    SCOPED_TRACE(tutorial);
    const auto only = std::make_shared<MapTutorial>();
    only->TutorialId = tutorial;
    only->Steps.emplace_back().EndStepCondition = std::make_shared<AnyClickEndStepCondition>();
    // Has to come before the signal, whose trigger asks for the tutorial by its id. With one
    // tutorial known at a time, whatever plays is the expected one.
    project.Rebind<MapTutorials>().Value({{only}});
    story.game->Fire(OnTasksManagerUpdateSignal{});
    EXPECT_TRUE(manager->TutorialInPlaying());
    story.Wait();
    // The step ends with a click, that is, a press and its release. The tutorial is over as soon
    // as the finger is lifted, without another wait.
    world.Use<Input>().TouchDown(0, {100, 100});
    story.Wait(0.1);
    world.Use<Input>().TouchUp(0, {100, 100});
    EXPECT_FALSE(manager->TutorialInPlaying());
    // Plays the mission through, which opens the way to the task of the next round.
    story.game->Fire(StartMissionSignal{mission, nullptr});
    story.Wait();
  }
}

TEST(TutorialCommands, LoadFromTheBundlesThatAGameNames) {
  const auto container = Container::New();
  container->Bind<Container>("ProjectContainer").Instance(container->Unowned());
  // Makes new commands at each call, so the second call sees the names that have been bound in
  // between.
  const auto places = [&] {
    const auto ours = container->Make<BrackwaterMapTutorial::MapTutorialsInstallScriptableObjectCommand>();
    const auto others = container->Make<OndrelleMapTutorial::GameplayTutorialsInstallScriptableObjectCommand>();
    return std::vector{ours->Name(), ours->AssetBundlePath(), others->Name(), others->AssetBundlePath()};
  };
  // Without bindings both share the installer's name and differ in the bundle. The two named
  // strings then replace the defaults of both.
  EXPECT_THAT(places(),
              ElementsAre("MapTutorials", "brackwater_map_tutorial", "MapTutorials", "ondrelle_map_tutorial"));
  container->Bind<std::string>("map_tutorial_installer_name").Value("Others");
  container->Bind<std::string>("map_tutorial_asset_bundle_path").Value("elsewhere");
  EXPECT_THAT(places(), ElementsAre("Others", "elsewhere", "Others", "elsewhere"));
}

}  // namespace
}  // namespace lumora
