/*
 * Plays a tiny story from start to end, in pieces and backwards, and checks what the player and
 * the listeners get to see. A test sets the saved progress, starts the game, fires the signals
 * that the interface would fire and lets time pass. Most expectations read News(), which tells
 * what happened since it was last asked: "@" is a map that loads, "+" a mission that starts, "="
 * one that completes and "-" one that is canceled. A name with "!" is an action that ran, with "~"
 * before it one that was undone and with "?" one that was validated.
 */
#include <gmock/gmock.h>

#include "engine/draw/texture.h"
#include "engine/objects/scenes.h"
#include "framework/contracts/customization.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "story/groundwork/services.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"
#include "story/missions/nodes/flow_nodes.h"
#include "story/missions/resource_pack.h"
#include "story/story_modules.h"
#include "story/testing.h"
#include "story/ui/progression/chapter_node_manager.h"
#include "story/ui/progression/mission_node_manager.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;
using Ids = std::vector<std::string>;

const std::string manual = R"("Mission Type": "ManualActivation")";
// Open for 30 seconds, then closed for 60. Many of the waits below are chosen to fall just before
// or after these limits.
const std::string repeatable =
    manual + R"(, "Repeatable Mission": {"Repeatable": true, "Cooldown": 60, "AvailableDuration": 30})";

// Does one thing, which is named like itself with a "!" and lasts two seconds when the player starts it.
ZipFile Errand(const std::string& id, const std::string& values = "") {
  // Any values at all make the action last two seconds. The vase is not manual, but its title has
  // the same effect, so a test can break it off halfway.
  return MissionFile(id, values,
                     R"({"id": "cost", "class": "ResourcePackModelNode", "inputDefinitions": [{"name": "Star"}],
                         "values": {"Star": 2}},
                        {"id": "act", "class": "TestActionNode", "values": {"text": ")" +
                         id + R"(!", "seconds": )" + (values.empty() ? "0" : "2") + "}}",
                     R"(["cost.ResourceModel", "mission.Resources"], ["mission.Start", "act.In"],
                        ["act.Completed", "done.In On Complete"])");
}

// In the garden an opening, then two missions side by side, with a repeatable one on the side. In the attic a choice,
// and after that chapter an epilogue.
std::vector<ZipFile> TinyStory() {
  // Chapter one waits for gate and well but not for water, so it can end with water unplayed. In
  // chapter two, bye comes after the chapter's own completion. The right answer of key is choice_4
  // and yet uses the third pair of ports, because choice_3 is left out and the ports follow the
  // choices that are filled in.
  return {
      GraphFile("MainStory",
                R"({"id": "start", "class": "EventStartNode"},
                   {"id": "end", "class": "StoryEndNode", "values": {"Scene": {"name": "Credits"}}},)" +
                    MacroUse("one") + ',' + MacroUse("two"),
                R"(["start.Start", "one.In"], ["one.Out", "two.In"], ["two.Out", "end.In"])"),
      ChapterFile("one", "Garden",
                  MacroUse("hello") + ',' + MacroUse("gate") + ',' + MacroUse("well") + ',' + MacroUse("water") +
                      R"(, {"id": "both", "class": "WaitAllNode", "inputDefinitions": [{"name": "a"}, {"name": "b"}]})",
                  R"(["mission.Start", "hello.In"], ["hello.Out", "gate.In"], ["hello.Out", "well.In"],
                     ["well.Out", "water.In"], ["gate.Out", "both.a"], ["well.Out", "both.b"],
                     ["both.All Complete", "done.In On Complete"])"),
      Errand("hello"),
      Errand("gate", manual),
      Errand("well", manual),
      Errand("water", repeatable),
      GraphFile("two",
                R"({"id": "in", "class": "MacroInputNode"}, {"id": "out", "class": "MacroOutputNode"},
                   {"id": "chapter", "class": "ChapterNode",
                    "values": {"Unique ID": "two", "Required Scene": {"name": "Attic"}}},
                   {"id": "done", "class": "MissionCompleteNode"},)" +
                    MacroUse("key") + ',' + MacroUse("bye"),
                R"(["in.In", "chapter.In"], ["chapter.Start", "key.In"], ["key.Out", "done.In On Complete"],
                   ["chapter.mission_model", "done.mission_model"], ["done.On Exit Mission", "bye.In"],
                   ["bye.Out", "out.Out"])"),
      MissionFile("key", repeatable,
                  R"({"id": "ask", "class": "ChoiceActionNode", "values": {"question_text": {"Text": "Where?"},
                      "choice_1": {"ChoiceId": "rug"}, "choice_2": {"ChoiceId": "vase"},
                      "choice_4": {"ChoiceId": "boot", "IsWin": true}}},)" +
                      MacroUse("rug") + ',' + MacroUse("vase") + ',' + MacroUse("boot"),
                  R"(["mission.Start", "ask.In"], ["ask.Completed", "done.In On Complete"],
                     ["ask.Choice Start 1", "rug.In"], ["rug.Out", "ask.Choice Complete 1"],
                     ["ask.Choice Start 2", "vase.In"], ["vase.Out", "ask.Choice Complete 2"],
                     ["ask.Choice Start 3", "boot.In"], ["boot.Out", "ask.Choice Complete 3"])"),
      Errand("rug"),
      Errand("vase", R"("Title": "In the vase")"),
      Errand("boot"),
      Errand("bye", manual),
      {"scenes/Board.json", "{}"},
  };
}

struct Progression : ::testing::Test, TestStory {
  Progression() : TestStory(TinyStory()) {}
  // Whatever a test checks itself, it also fails if the game has reported an error.
  ~Progression() override { EXPECT_THAT(game->errors, IsEmpty()); }

  void PlayAfter(Ids completed) {
    // The saved progress has to be set before Play, which starts from it. The news of starting up
    // is read and dropped, so that a test sees just what it causes itself.
    saved.CompletedMissions = std::move(completed);
    Play();
    News();
  }
  // Three seconds are enough for an errand of two to complete. Tests pass a shorter time to stop
  // in the middle of one.
  std::string Start(const std::string& id, double seconds = 3) {
    game->Fire(StartMissionSignal{id});
    return Wait(seconds), News();
  }
  std::string Choose(const std::string& id) {
    game->Fire(StartChoiceSignal{id});
    return Wait(), News();
  }
  std::string Restart() {
    // Looks at the errors before Play starts the program over, as the destructor sees those of the
    // last game alone.
    EXPECT_THAT(game->errors, IsEmpty());
    return Play(), News();
  }
  template <class Signal>
  void Hear(std::function<void(const Signal&)> handler) {
    // Subscribes on the bus of the game that runs now, so it has to be called after Launch or
    // Play.
    game->project.Get<SignalBus>()->On<Signal>(handler).Forever();
  }
  template <class Manager>
  Manager& Get() {
    return *game->project.Get<Container>(BrackwaterContainer)->Get<Manager>();
  }
  static Ids IdsOf(const MissionModels& models) {
    Ids ids;
    for (const MissionModel& model : models) ids.push_back(model->UID());
    return ids;
  }
  bool IsPlayerInControl() const {
    // Input, camera bounds and the save lock have to change together: with input on, the bounds
    // hold and saving is open; during a mission all three are the other way round.
    EXPECT_EQ(map->camera->UseCameraBounds(), map->input->IsInputActive());
    EXPECT_NE(map->isSaveLocked, map->input->IsInputActive());
    return map->input->IsInputActive();
  }
  // The state after chapter one, without water, which the chapter does not need.
  const Ids firstChapter{"hello", "gate", "well", "one"};
};

TEST_F(Progression, ATinyStoryRunsToItsEndWithRestartsInTheMiddle) {
  Play();
  // The opening is automatic and takes no time, so it is complete at once and its two followers
  // are ready.
  EXPECT_EQ(News(), "@Garden +hello hello! =hello");
  EXPECT_THAT(ready, ElementsAre("gate", "well"));
  map->camera->SetCameraPosition({3, 4, 0});
  EXPECT_EQ(Start("gate"), "+gate gate! =gate");
  EXPECT_TRUE(IsPlayerInControl());

  // Killed within a mission: that one is still to be played.
  EXPECT_EQ(Start("well", 1), "+well well!");
  EXPECT_FALSE(IsPlayerInControl());
  EXPECT_EQ(Restart(), "@Garden");
  EXPECT_THAT(ready, ElementsAre("well"));
  EXPECT_EQ(map->camera->GetCameraPosition(), Vec3(3, 4, 0));

  // Already completed before the restart, so it is not ready and the signal does nothing.
  EXPECT_EQ(Start("gate"), "");
  // With gate done earlier, well is the last of the two that the chapter waits for: mission,
  // chapter and change of map follow from one start.
  EXPECT_EQ(Start("well"), "+well well! =well =one @Attic");
  EXPECT_EQ(Start("key"), "+key");
  EXPECT_EQ(Choose("rug"), "+rug rug! =rug");
  // The right answer completes the question, and with it the chapter, in one go.
  EXPECT_EQ(Choose("boot"), "+boot boot! =boot =key =two");

  // With every chapter completed, the last one is entered again for what is left of it.
  EXPECT_EQ(Restart(), "@Attic =two");
  // The restart announces the chapter's completion a second time but does not count it again.
  EXPECT_EQ(saved.MissionsCompleteCounter["two"], 1);
  EXPECT_THAT(ready, ElementsAre("bye"));
  std::string asked;
  // Listening has to begin before bye is played, since its completion leads straight on to the end
  // node.
  Node<StoryEndNode>("end").RequestSceneLoading.On([&](const std::string& scene) { asked += scene; }).Forever();
  EXPECT_EQ(Start("bye"), "+bye bye! =bye");
  EXPECT_EQ(asked, "Credits");
  // Answers are noted before the mission that asks, and missions before their chapter.
  EXPECT_THAT(saved.CompletedMissions, ElementsAre("hello", "gate", "well", "one", "rug", "boot", "key", "two", "bye"));
}

TEST_F(Progression, AChapterWaitsForTheEndOfStartUpAndTellsItsMissions) {
  // An id that the story does not have is passed over: the story still begins in its first
  // chapter.
  saved.CompletedMissions = {"long gone"};
  // Unlike Play, this leaves out the signal that ends start-up, which is fired by hand below.
  Launch();
  Ids chapters, missions, withChoices;
  Hear<OnAllChaptersUpdatedSignal>([&](auto& signal) { chapters = IdsOf(signal.MissionModels); });
  Hear<OnMissionsWithChoicesUpdatedSignal>([&](auto& signal) { withChoices = IdsOf(signal.MissionModels); });
  Hear<OnAllMissionForChapterUpdatedSignal>([&](auto& signal) { missions = IdsOf(signal.MissionModels); });
  Wait(5);
  EXPECT_EQ(News(), "@Garden");
  EXPECT_THAT(chapters, ElementsAre("one", "two"));
  EXPECT_THAT(withChoices, ElementsAre("key"));
  // The map is there after five seconds, but the chapter has not begun and so has not told its
  // missions.
  EXPECT_THAT(missions, IsEmpty());

  game->Fire(OnPreloaderCompletePopupClosedSignal{});
  Wait();
  EXPECT_THAT(missions, ElementsAre("hello", "gate", "well", "water"));
  auto& gate = dynamic_cast<MissionNodeBrackwater&>(Mission("gate"));
  EXPECT_EQ(Get<ChapterNodeManager>().GetChapterForMission(gate), &Mission("one"));
  const auto& cost = gate.CommonModel()->GetSubModel<MissionConcreteModel>()->Resources;
  EXPECT_EQ(cost->GetResourceAmount(QVInventoryItemsGenerated::Star_Id), 2);
}

TEST_F(Progression, ComingBackFromALevelLoadsTheMapAndNothingElse) {
  PlayAfter({"hello"});
  story->LoadCurrentVarovUvazedeScene();
  Wait();
  // The completed hello is not played again, and gate can still be started afterwards.
  EXPECT_EQ(News(), "@Garden");
  EXPECT_EQ(Start("gate", 1), "+gate gate!");
  EXPECT_FALSE(IsPlayerInControl());
}

TEST_F(Progression, TheCameraComesBackToWhereThePlayerLeftIt) {
  // In the last way the camera is moved to the origin while gate runs. That move must be lost, and
  // the position from before the mission come back.
  const std::pair<const char*, std::function<void()>> waysToLeave[] = {
      {"level", [&] { story->LoadCurrentVarovUvazedeScene(), Wait(); }},
      {"level and kill", [&] { game->world.Use<Scenes>().Load("Board"), Wait(), Restart(); }},
      {"background", [&] { game->world.SetFocus(false), Restart(); }},
      {"quit", [&] { game->world.Quit(), Restart(); }},
      {"quit in a mission",
       [&] { Start("gate", 0.5), map->camera->SetCameraPosition({}), Wait(0.5), game->world.Quit(), Restart(); }}};
  PlayAfter({"hello"});
  float moved = 4;
  for (const auto& [name, leave] : waysToLeave) {
    // A new value for each way, so that a position left over from the one before cannot pass the
    // check.
    ++moved;
    map->camera->SetCameraPosition({moved, 1, 0});
    map->camera->SetCameraOrthographicSize(moved);
    Wait();
    leave();
    EXPECT_EQ(map->camera->GetCameraPosition(), Vec3(moved, 1, 0)) << name;
    EXPECT_EQ(map->camera->GetCameraOrthographicSize(), moved) << name;
  }
}

TEST_F(Progression, TheNextMapWaitsWhileMissionsAreSuspended) {
  PlayAfter({"hello", "gate"});
  game->Fire(SetMissionsSuspendedStateSignal{true});
  // Suspension does not stop a manual mission, nor the end of the chapter. What is held back is
  // the next map, so there is no "@Attic" yet.
  EXPECT_EQ(Start("well"), "+well well! =well =one");
  game->Fire(SetMissionsSuspendedStateSignal{false});
  Wait();
  EXPECT_EQ(News(), "@Attic");
}

TEST_F(Progression, WhoHurriesIntoALevelFindsTheStorysBeginningBackOnTheMap) {
  Launch();
  Wait();
  game->world.Use<Scenes>().Load("Board");
  Wait();
  News();
  game->Fire(OnPreloaderCompletePopupClosedSignal{});
  Wait();
  // Start-up ends while a level is open. With no map to play on, hello must not run until the
  // player is back.
  EXPECT_EQ(News(), "");
  story->LoadCurrentVarovUvazedeScene();
  Wait();
  EXPECT_EQ(News(), "@Garden +hello hello! =hello");
}

TEST_F(Progression, AChapterBeginsAfterTheMiniGameThatLedToItsMap) {
  PlayAfter({"hello", "gate"});
  game->Fire(SetMissionsSuspendedStateSignal{true});
  Start("well");
  game->world.Use<Scenes>().Load("Board");
  Wait();
  story->LoadCurrentVarovUvazedeScene();
  Wait();
  EXPECT_EQ(News(), "@Attic");
  // The map of chapter two has loaded, but the chapter's first mission is not entered until the
  // story is resumed.
  EXPECT_THAT(ready, IsEmpty());
  game->Fire(SetMissionsSuspendedStateSignal{false});
  Wait();
  EXPECT_THAT(ready, ElementsAre("key"));
}

TEST_F(Progression, AnAutomaticMissionWaitsUntilTheStoryIsResumed) {
  PlayAfter(firstChapter);
  Start("key");
  game->Fire(SetMissionsSuspendedStateSignal{true});
  // The answer's mission is automatic, so it is queued. Resuming runs it, and the question and the
  // chapter complete after it.
  EXPECT_EQ(Choose("boot"), "");
  game->Fire(SetMissionsSuspendedStateSignal{false});
  Wait();
  EXPECT_EQ(News(), "+boot boot! =boot =key =two");
}

TEST_F(Progression, AMissionRunsUntilItsOwnEndWhateverIsAnswered) {
  PlayAfter({"hello", "gate"});
  std::string running;  // as those see it who hear of a change
  const auto note = [&](auto&) {
    const MissionModel mission = game->project.Get<IMissions>()->Running();
    running += (mission ? mission->UID() : "-") + ' ';
  };
  Hear<OnMissionStartedSignal>(note);
  Hear<OnMissionCompletedSignal>(note);
  Hear<OnMissionCanceledSignal>(note);
  const auto seen = [&] { return std::exchange(running, ""); };
  Start("well");
  EXPECT_EQ(seen(), "well - - ");  // the latter for the chapter
  Start("key");
  Choose("rug");
  // One entry for the start of key, one for the start of rug and one for its end. The answer never
  // shows up as the running mission.
  EXPECT_EQ(seen(), "key key key ");
  EXPECT_FALSE(IsPlayerInControl());
  story->LoadCurrentVarovUvazedeScene();
  Wait();
  Choose("vase");
  game->Fire(RestartLastMissionSignal{});
  Wait();
  // In order: vase starts, vase is canceled while key still runs, key is canceled and nothing
  // runs, key starts again.
  EXPECT_EQ(seen(), "key key - key ");
  Choose("boot");
  // The start and end of boot both fall within key; the ends of key and of the chapter come when
  // nothing runs any more.
  EXPECT_EQ(seen(), "key key - - ");
  EXPECT_TRUE(IsPlayerInControl());
}

TEST_F(Progression, BoardsHaveTheBackgroundOfTheCurrentChapter) {
  saved.CompletedMissions = {"hello", "gate"};
  Launch();
  const auto meadow = std::make_shared<Sprite>();
  // Set before the chapter begins, because that is when the background is put in place.
  Mission("one").CommonModel()->GetSubModel<ChapterModel>()->ZudaderBackground = meadow;
  game->Fire(OnPreloaderCompletePopupClosedSignal{});
  Wait();
  EXPECT_EQ(game->project.Find<Sprite>("zudader_background"), meadow);
  Start("well");
  // Chapter two has no background of its own, and the one of chapter one must not stay behind.
  EXPECT_EQ(game->project.Find<Sprite>("zudader_background"), nullptr);
}

TEST_F(Progression, ARepeatableMissionComesAndGoesAndCoolsDownAfterACompletion) {
  PlayAfter({"hello", "well"});
  const auto isOpenAfter = [&](double seconds) { return Wait(seconds), std::ranges::count(ready, "water") == 1; };
  // Counted from the first opening, the four checks fall at 28, 30, 88 and 90 seconds: the window
  // closes at 30 and opens again 60 seconds later.
  EXPECT_TRUE(isOpenAfter(28));
  EXPECT_FALSE(isOpenAfter(2));
  EXPECT_FALSE(isOpenAfter(58));
  EXPECT_TRUE(isOpenAfter(2));

  // Without this the window would close after 30 seconds; the next check waits 40.
  Get<MissionNodeManager>().PreStartMission("water");
  EXPECT_TRUE(isOpenAfter(40)) << "it is paid for";
  EXPECT_EQ(Start("water"), "+water water! =water");
  // The cooldown counts from the completion. The errand takes two of the three seconds in Start,
  // so one second has passed already, and the checks fall at about 59 and 61.
  EXPECT_FALSE(isOpenAfter(58));
  EXPECT_TRUE(isOpenAfter(2));
  // The undoing happened when the mission came back by itself, before this start, and is reported
  // here because the news had not been read since.
  EXPECT_EQ(Start("water"), "~water! +water ?water! water! =water");

  Restart();
  // The cooldown runs on across the restart and does not begin anew.
  EXPECT_FALSE(isOpenAfter(55));
  EXPECT_TRUE(isOpenAfter(4));
  EXPECT_EQ(saved.MissionsCompleteCounter["water"], 2);
}

TEST_F(Progression, ARepeatableMissionGoesByTheTimeThatThePlayerWasAway) {
  PlayAfter({"hello", "well"});
  // After 50 seconds away the window of 30 is over. After 100 the 90 seconds of window and
  // cooldown are over too, so the mission is open again.
  for (const int seconds : {50, 50}) {
    const bool wasOpen = std::ranges::count(ready, "water") == 1;
    game->world.SetFocus(false);
    now = now + std::chrono::seconds(seconds);
    game->world.SetFocus(true);
    Wait();
    EXPECT_EQ(std::ranges::count(ready, "water") == 1, !wasOpen);
  }
}

TEST_F(Progression, ARepeatableMissionGoesByTheTimeThatTheProgramStoodStill) {
  PlayAfter({"hello", "well"});
  for (const bool isOpen : {false, true}) {
    // All 50 seconds pass in a single step, so a change that falls within it must still be
    // noticed.
    game->world.Step(50);
    Wait();
    EXPECT_EQ(std::ranges::count(ready, "water") == 1, isOpen);
  }
}

TEST_F(Progression, ARepeatableMissionWithAQuestionComesBack) {
  PlayAfter(firstChapter);
  Start("key");
  Choose("boot");
  EXPECT_THAT(ready, ElementsAre("bye"));
  Wait(70);
  // Chapter two is complete by now, but its map is still in use for bye, and key comes back after
  // its cooldown of 60 seconds.
  EXPECT_THAT(ready, ElementsAre("bye", "key"));
}

TEST_F(Progression, ARepeatableMissionEndsWithItsChapterOrWhenTheStoryIsWoundBack) {
  // Either gate completes the chapter, or the story goes back to a point where well, which leads
  // to water, is still to be played.
  const std::function<void()> endings[] = {[&] { Start("gate"); },
                                           [&] { story->ReloadProgressForMission(Mission("hello")); }};
  for (const auto& end : endings) {
    PlayAfter({"hello", "well"});
    end();
    // Covers 100 seconds, more than a full cycle of 90, in steps shorter than the window of 30, so
    // an opening cannot slip through between two looks.
    for (int i = 0; i < 5; ++i) {
      Wait(20);
      EXPECT_THAT(ready, ::testing::Not(::testing::Contains("water")));
    }
  }
}

TEST_F(Progression, AnAnswerIsSavedWithTheMissionThatAsks) {
  PlayAfter(firstChapter);
  Start("key");
  Choose("rug");
  game->project.Get<IPlayerProfileManager>()->Save();
  Restart();
  // Although a save was asked for after rug had ended, neither its completion nor the time it
  // became available is kept while key is unfinished.
  EXPECT_EQ(saved.CompletedMissions, firstChapter);
  EXPECT_FALSE(saved.MissionsFirstAvailableTime.Contains("rug"));
  Start("key");
  // There is no "?boot!" here: nothing of the broken-off attempt was saved, so nothing has to be
  // validated.
  EXPECT_EQ(Choose("boot"), "+boot boot! =boot =key =two");
}

// As earlier versions have left it.
TEST_F(Progression, AMissionOfWhichOnlyAnAnswerWasSavedPutsTheMapInOrderFirst) {
  PlayAfter({"hello", "gate", "well", "one", "rug"});
  Start("key");
  // The saved rug makes key validate the actions within it when it is entered, those of the other
  // answers included; boot carries that out before it runs.
  EXPECT_EQ(Choose("boot"), "+boot ?boot! boot! =boot =key =two");
}

TEST_F(Progression, WrongAnswersAreRememberedUntilTheMissionIsReset) {
  PlayAfter(firstChapter);
  Start("key");
  // An id that is not among the choices starts nothing, and the question stays open.
  EXPECT_EQ(Choose("hat"), "");
  Choose("rug");
  saved.CompletedChoices.push_back("boot");  // by a story that had it among the wrong ones
  Restart();

  std::string offered;
  Hear<OnExecutorExecuteSignal>([&](auto& signal) {
    const auto& data = std::any_cast<const SubmissionExecutorData&>(signal.ExecutorData);
    offered = signal.ExecutorType + ": " + data.Question;
    for (const SubmissionStateData& state : data.SubmissionStates)
      offered += ' ' + state.ChoiceId + (state.IsCompleted ? "(tried)" : state.IsWin ? "(right)" : "");
  });
  EXPECT_EQ(Start("key", 40), "+key") << "a choice is never stuck";
  // The tried rug is remembered although key itself was not completed. The right answer is offered
  // as open even though the save has it among the tried ones; otherwise the mission could not be
  // completed any more.
  EXPECT_EQ(offered, "SubmissionExecutor: Where? rug(tried) vase boot(right)");
  game->Fire(RestartLastMissionSignal{});
  Wait();
  EXPECT_EQ(offered, "SubmissionExecutor: Where? rug vase boot(right)");
  EXPECT_THAT(saved.CompletedChoices, IsEmpty());
}

TEST_F(Progression, ARestartUndoesTheRunningMissionOrPlaysTheLastCompletedOne) {
  PlayAfter({"hello"});
  game->Fire(RestartLastMissionSignal{});
  Wait();
  // Nothing runs, so the last completed mission is taken from the saved progress and played again.
  EXPECT_EQ(News(), "+hello hello! =hello");
  EXPECT_THAT(ready, ElementsAre("gate", "well"));

  Start("gate", 1);
  game->Fire(RestartLastMissionSignal{});
  Wait(3);
  // The effect is undone before the cancellation is announced; then the same mission starts over
  // and runs to its end.
  EXPECT_EQ(News(), "~gate! -gate +gate ?gate! gate! =gate");
  // The save requests that gathered while gate had the map locked are thrown away with its first
  // attempt.
  EXPECT_EQ(map->droppedSaves, 1);
  EXPECT_TRUE(IsPlayerInControl());
}

TEST_F(Progression, AReplayWindsTheStoryBackOrForthToOneMission) {
  PlayAfter({"hello"});
  Start("gate", 1);
  story->ReloadProgressForMission(Mission("key"));
  // Holds what has to come before key: gate counts although it was broken off, while water, which
  // nothing waits for, is left out.
  EXPECT_THAT(saved.CompletedMissions, ::testing::UnorderedElementsAre("hello", "gate", "well"));
  Wait();
  EXPECT_EQ(News(), "~gate! -gate @Attic +key");

  story->ReloadProgressForMission(Mission("hello"));
  EXPECT_THAT(saved.CompletedMissions, IsEmpty());
  Wait();
  EXPECT_EQ(News(), "-key @Garden +hello ?hello! hello! =hello");
  EXPECT_EQ(Start("well"), "+well ?well! well! =well");
}

// On the mission's own map. Nobody has given a wrong answer.
TEST_F(Progression, AReplayFirstBringsAboutWhatTheMissionsBeforeChangeForGood) {
  Play();
  EXPECT_EQ(News(), "@Garden +hello hello! =hello");
  story->ReloadProgressForMission(Mission("water"));
  Wait();
  // The actions of hello and well run without a start or completion being told, for they merely
  // prepare the map. Nothing is done for gate, as water does not depend on it.
  EXPECT_EQ(News(), "~hello! @Garden hello! well! +water water!");
  story->ReloadProgressForMission(Mission("bye"));
  Wait();
  // Of the three answers just the right one changes the map, but all three are recorded as given.
  EXPECT_EQ(News(), "~water! -water @Attic =two boot! +bye bye!");
  EXPECT_THAT(saved.CompletedAnswers, ::testing::UnorderedElementsAre("rug", "vase", "boot"));
}

TEST_F(Progression, AReplayThatBreaksAMissionOffBeginsOnAFreshMap) {
  PlayAfter({"hello"});
  Start("gate", 1);
  story->ReloadProgressForMission(Mission("hello"));
  Wait();
  // The map is loaded again although hello plays on the same one.
  EXPECT_EQ(News(), "~gate! -gate @Garden +hello hello! =hello");
}

TEST_F(Progression, AReplayEndsAnAnswerAndTheMissionThatAsks) {
  // After 0 seconds vase is still running and is canceled before key. After 2 it has completed, so
  // key alone is canceled, but the effect of vase is undone in both cases.
  for (const double seconds : {0, 2}) {
    PlayAfter(firstChapter);
    Start("key");
    Choose("vase");
    Wait(seconds);
    EXPECT_EQ(News(), seconds ? "=vase" : "");
    story->ReloadProgressForMission(Mission("hello"));
    // Read without a wait: the missions have ended by the time the call returns.
    EXPECT_EQ(News(), seconds ? "~vase! -key" : "~vase! -vase -key");
  }
}

TEST_F(Progression, QueriesFollowTheConnections) {
  namespace find = VarovUvazedeNavigationUtil;
  Launch();
  const auto ids = [](const std::vector<MissionBaseNode*>& missions) {
    Ids found;
    for (const MissionBaseNode* mission : missions) found.push_back(mission->UniqueId());
    return found;
  };
  const Graph& graph = story->GetGraph();
  auto& one = dynamic_cast<ChapterNode&>(Mission("one"));
  EXPECT_THAT(ids(find::GetMissionNodes(graph)), ElementsAre("one", "two"));
  EXPECT_THAT(ids(find::GetChapterMissions(one)), ElementsAre("hello", "gate", "well", "water"));
  // Related missions become available together: hello leads to both gate and well, whereas water
  // comes later.
  EXPECT_THAT(ids(find::GetRelatedMissions(Mission("well"))), ElementsAre("gate"));
  EXPECT_THAT(find::GetRelatedMissions(Mission("hello")), IsEmpty());
  EXPECT_EQ(find::GetParentChapter(Mission("water"), graph), &one);
  // The parent of rug is a question, not a chapter, so there is none to be found.
  EXPECT_EQ(find::GetParentChapter(Mission("rug"), graph), nullptr);
  EXPECT_EQ(find::GetCurrentMission(Node<WaitAllNode>("both").GetGraph()), &one);
  EXPECT_EQ(find::GetCurrentMission(graph), nullptr);
  // The nearest comes first, then those further back.
  EXPECT_THAT(find::GetUidsOfPrerequiredMissions(Mission("water")), ElementsAre("well", "hello"));
  EXPECT_EQ(find::GetMissionActionNodes(Mission("gate")).size(), 1u);
  // The question itself and one action in each of its three answers.
  EXPECT_EQ(find::GetMissionActionNodes(Mission("key")).size(), 4u);
  // The main story, two chapters, four missions in the first, key with its three answers, and bye.
  EXPECT_EQ(CanvasUtils::GetAllGraphAssets(graph).size(), 12u);
  EXPECT_EQ(CanvasUtils::GetAllNodesOfTypeWithInfo<WaitAllNode>(&graph).at(0).Graph, &one.GetGraph());
}

TEST(ARepeatableMission, LeavesPeopleOnTheMapWhenItComesBack) {
  TestStory test(
      {GraphFile("MainStory", R"({"id": "start", "class": "EventStartNode"},)" + MacroUse("one"),
                 R"(["start.Start", "one.In"])"),
       ChapterFile("one", "Garden", MacroUse("post"), R"(["mission.Start", "post.In"])"),
       MissionFile("post",
                   manual + R"(, "Repeatable Mission": {"Repeatable": true, "Cooldown": 5, "AvailableDuration": 5})",
                   R"({"id": "place", "class": "ResetActionNode", "values": {"npcs": [{"NpcName": "Ada"}]}})",
                   R"(["mission.Start", "place.In"], ["place.Completed", "done.In On Complete"])")});
  test.Play();
  test.game->Fire(StartMissionSignal{"post"});
  test.Wait();
  // This map has no people's templates, so she is put there by hand.
  const Ref ada(test.game->world.Create("Ada").Add<NpcView>());
  ada->model.npcName = "Ada";
  test.service->GetAppServices().World->RegisterPlayer(*ada);

  // One second more than the cooldown of 5, so the mission has come back but its window of 5 has
  // not closed again.
  test.Wait(6);
  EXPECT_THAT(test.ready, ElementsAre("post"));
  // The reference turns false once its object is destroyed. Coming back by itself passes over the
  // node that places people, so she is still there.
  EXPECT_TRUE(ada);
}

}  // namespace
}  // namespace lumora
