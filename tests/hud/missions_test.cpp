/*
 * Plays missions on the map from offer to end: through bubbles, through the journal and, where
 * stars run short, through a level. MissionRoad adds to HudTest what finds a bubble, reads a
 * task's status, opens the journal and answers a riddle. Many tests give stars, tap an object,
 * choose a look and confirm, then compare the stars, the HUD's visible parts and the mission's
 * completion. Others disturb this path with a kill, a replay, running timers or a burst of taps;
 * what was paid must then lead to its mission or come back.
 */
#include <map>
#include <set>

#include "engine/device/input.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"
#include "framework/contracts/rewards.h"
#include "story/map/upgrade_service.h"
#include "story/ui/journal/journal_popup.h"
#include "story/ui/journal/task_views.h"
#include "story/ui/journal/tasks_manager.h"
#include "story/ui/mission_bubbles/bubble_view.h"
#include "tests/hud/testing.h"
#include "ui/hud/hud_buttons.h"
#include "ui/hud/trophies.h"

namespace lumora {
namespace {

class MissionRoad : public HudTest {
 protected:
  // Searches anew at each call, as a restart or a new scene replaces the views. A mission without
  // a bubble throws, so IsOffered tells only a shrunken bubble from a visible one.
  Object& Bubble(const std::string& mission) {
    for (const auto* view : game->world.All<MapObjectBubbleView>())
      if (view->DataEntity()->InfoEntity->MissionId == mission) return *view->Owner().FindChild("Bubble");
    throw std::logic_error("No bubble offers " + mission);
  }
  bool IsOffered(const std::string& mission) { return Bubble(mission).LocalScale().x > 0; }
  TaskStatus StatusOf(const std::string& id) {
    TaskStatus status = TaskStatus::Locked;
    // The lookup is checked as well, since an unknown id would otherwise pass for Locked.
    EXPECT_TRUE(Get<ITasksManager>()->GetStatusOfTask("one", id, status));
    return status;
  }
  void OpenJournal() {
    player->Tap("Journal");
    player->SeePopup("JournalPopup");
    player->Wait(2);
  }
  void Answer(const std::string& option) {
    player->Wait(3);  // the last one fades, and the trophy breaks
    player->Tap(option);
    player->Tap("Confirm");
    player->Wait(0.5);
  }
  int Trophies(TrophyStatus grade) { return Get<TrophiesManager>()->GetTrophiesCount(grade); }
};

TEST_F(MissionRoad, ABubbleIsDimmedAndTellsWhereStarsComeFromUntilTheyAreThere) {
  const CanvasGroup& cost = *Bubble("mend").FindChild("Body/Cost")->Get<CanvasGroup>();
  GiveStars(1);
  // Mend costs 2. With 1 star the click brings the hint and leaves the star, and the price stays
  // at half strength; the second star lifts it to 1.
  Bubble("mend").Get<Button>()->Click();
  player->See("Play levels");
  EXPECT_EQ(cost.alpha, 0.5f);
  EXPECT_EQ(StarsShown(), "1");
  GiveStars(1);
  player->Wait(1);
  EXPECT_EQ(cost.alpha, 1);
}

TEST_F(MissionRoad, ATapPaysOnceAndLeadsThroughTheChoiceOfALookBackToTheHud) {
  GiveStars(5);
  TapObject("chair");
  // The second tap comes while the first is being paid: 5 - 2 leaves 3, and water's star is not
  // taken.
  TapObject("right pot");
  EXPECT_EQ(StarsShown(), "3");
  player->See("-2");
  player->Tap("Look2");
  EXPECT_EQ(Shown(), "Choices");
  EXPECT_FALSE(IsOffered("knock")) << "while a mission runs";
  player->Tap("Confirm");
  player->Wait(3);
  // stateIndex counts from 0, so Look2 is 1.
  EXPECT_EQ(Get<IServices>()->World->GetMapObjectById("chair")->CurrentLook().stateIndex, 1);
  EXPECT_EQ(Shown(), All);
  EXPECT_TRUE(IsOffered("knock"));
  EXPECT_FALSE(IsOffered("mend"));

  Start();
  EXPECT_EQ(StarsShown(), "3");
  EXPECT_EQ(StatusOf("mend"), TaskStatus::JustCompleted);
}

TEST_F(MissionRoad, TheLooksHopForWhoeverTapsWhereTheTickWillBe) {
  GiveStars(2);
  TapObject("chair");
  player->Until([this] { return player->CanTap("Look1") ? "" : "there is no choice"; });
  const Object &looks = *Find("Choices").FindChild("Options"), &tick = *Find("Choices").FindChild("Confirm");
  const float rest = looks.Position().y;
  // Finger 1 stays down, so the taps below have to work next to a touch that does not end.
  game->world.Use<Input>().TouchDown(1, {5, 900});  // a thumb that rests there
  for (int taps = 0; taps < 5; ++taps) {
    player->Touch(Player::MiddleOf(tick));
    // Each tap lifts the looks above their resting place; half a second later they must be back
    // exactly, or five taps would shift them for good.
    EXPECT_GT(looks.Position().y, rest) << taps;
    player->Wait(0.5);
    EXPECT_EQ(looks.Position().y, rest);
  }
  EXPECT_FALSE(tick.IsActive());
  player->Tap("Confirm");
  player->Wait(3);
  EXPECT_TRUE(IsDone("mend"));
}

TEST_F(MissionRoad, AFreeMissionBeginsAsSoonAsItsBubbleHasBurst) {
  TapObject("door");
  player->Wait(0.5);
  EXPECT_TRUE(IsDone("knock"));
}

TEST_F(MissionRoad, AKillInAMissionGivesItsCostBack) {
  GiveStars(2);
  TapObject("chair");
  player->Tap("Look1");
  Start();
  EXPECT_EQ(StarsShown(), "2");
  EXPECT_TRUE(IsOffered("mend"));
}

TEST_F(MissionRoad, ATestersReplayInAMissionGivesItsCostBackToo) {
  GiveStars(2);
  TapObject("chair");
  player->Tap("Look1");
  Replay("hello");
  player->Wait(3);  // the map is loaded anew
  player->See("Level 1");
  EXPECT_EQ(StarsShown(), "2");
  TapObject("chair");
  player->Tap("Look1");
  player->Tap("Confirm");
  player->Wait(3);
  EXPECT_TRUE(IsDone("mend"));
  // The replay gave 2 stars back and the second attempt took them again; 0 shows that the refund
  // came once.
  EXPECT_EQ(StarsShown(), "0");
}

TEST_F(MissionRoad, WhatWasMendedIsOfferedAgainAfterATestersReplay) {
  // Two rounds at 2 stars each; the completed mission must be paid for again.
  GiveStars(4);
  for (const char* look : {"Look1", "Look2"}) {
    EXPECT_TRUE(IsOffered("mend"));
    TapObject("chair");
    player->Tap(look);
    player->Tap("Confirm");
    player->Wait(3);
    EXPECT_TRUE(IsDone("mend"));
    Replay("hello");
    player->Wait(3);
  }
}

TEST_F(MissionRoad, StarsThatFindNoCounterCountAsArrived) {
  GiveStars(1);
  // Without its object the counter cannot take part in the stars' flight; the mission must not
  // wait for them.
  Find("ProgressionCurrency").SetActive(false);
  TapObject("right pot");
  player->Wait(3);
  EXPECT_TRUE(IsDone("water"));
  ExpectError("Could not find root object");
}

TEST_F(MissionRoad, ARepeatableMissionCountsDownAndCannotBePaidWhileItCoolsDown) {
  const auto timer = [&] { return Bubble("water").FindChild("Body/Timer")->Get<Text>()->text; };
  EXPECT_EQ(timer(), "1m");
  const auto wait = [&](int seconds) {
    // Small steps let the timers run as in play; wait(70) makes 700 of them.
    for (int i = 0; i < seconds * 10; ++i) game->world.Step(0.1);
  };
  wait(70);
  GiveStars(1);  // all bubbles look anew
  wait(1);
  // stoi reads the leading digits, so "25s" is 25. After about 71 s some 25 remain, and the next
  // 34 carry the mission past its end into the cool-down.
  EXPECT_NEAR(std::stoi(timer()), 25, 5);
  wait(34);
  EXPECT_FALSE(IsOffered("water"));
  EXPECT_EQ(StatusOf("water"), TaskStatus::Locked);
  wait(60);
  EXPECT_TRUE(IsOffered("water"));
  EXPECT_EQ(StatusOf("water"), TaskStatus::JustUnlocked);

  TapObject("right pot");
  wait(5);
  EXPECT_TRUE(IsDone("water"));
  wait(60);
  EXPECT_TRUE(IsOffered("water"));
  EXPECT_EQ(timer(), "1m") << "it has come back for its whole time";
}

TEST_F(MissionRoad, EachNewTaskHasItsBannerOnce) {
  for (const char* name : {"Task mend", "Task knock", "Task quiz", "Task water"}) player->See(name);
  player->Wait(3);
  EXPECT_TRUE(Find("Journal").FindChild("News")->IsActive());
  EXPECT_FALSE(game->world.First<HudPlayButtonContainerView>()->IsInviting()) << "something is free";
  Start();
  EXPECT_THAT(Get<ITasksManager>()->GetTasksAvailableForNotification(), testing::IsEmpty());
}

TEST_F(MissionRoad, TheBannersWaitForATutorialToEnd) {
  const auto tutorials = Get<IMapTutorialsManager>();
  tutorials->SetTutorialEnable(true);
  tutorials->TryToShowTutorial("Region_01_Tutorial_04");
  After(OnTasksManagerUpdateSignal{});
  // Long enough for the banners to have passed one by one; that the last, "Task water", is still
  // to come shows that they waited.
  player->Wait(15);
  EXPECT_TRUE(tutorials->StopCurrentTutorial());
  player->See("Task water");
}

TEST_F(MissionRoad, ABannerMakesRoomForATutorial) {
  player->See("Task mend");
  const Object& banner = *Find("NewTask").FindChild("Banner");
  EXPECT_TRUE(banner.IsActive());
  Get<IMapTutorialsManager>()->SetTutorialEnable(true);
  Get<IMapTutorialsManager>()->TryToShowTutorial("Region_01_Tutorial_04");
  player->Wait(0.5);
  EXPECT_FALSE(banner.IsActive());
}

TEST_F(MissionRoad, TheJournalShowsTheNewsAndStartsWhatCanBePaid) {
  TapObject("door");
  player->Wait(3);
  GiveStars(2);
  OpenJournal();
  player->See("33");  // one of the three that are started by hand, once
  // Opening the journal makes old news of it: a mission just ended reads JustCompleted until then,
  // Completed afterwards.
  EXPECT_EQ(StatusOf("knock"), TaskStatus::Completed);
  EXPECT_EQ(StatusOf("mend"), TaskStatus::Available);
  const auto& tasks = dynamic_cast<TasksManager&>(*Get<ITasksManager>());
  EXPECT_EQ(tasks.GetTasksByChapter("one"), tasks.TaskList());
  EXPECT_THAT(tasks.GetTasksByChapter("two"), testing::IsEmpty());
  const auto mend = tasks.GetTaskById("mend");
  EXPECT_EQ(tasks.GetTask(mend->StoryId, "one", "mend"), mend);
  // Chapter "two" gives an empty list above and null here, even for a known id.
  EXPECT_EQ(tasks.GetTask(mend->StoryId, "two", "mend"), nullptr);
  player->Tap("Go");
  player->Tap("Look1");
  player->Tap("Confirm");
  player->Wait(3);
  EXPECT_TRUE(IsDone("mend"));
  EXPECT_EQ(StarsShown(), "0");
}

TEST_F(MissionRoad, OneTapClosesTheJournalWhileItsRowsStillMove) {
  TapObject("door");
  player->Wait(3);
  player->Tap("Journal");
  player->SeePopup("JournalPopup");
  std::set<float> places;  // of the new row, in all frames that show it
  // Looks at each drawn frame and notes the height of the new row while its card is visible. One
  // single height means that it stood still although the journal was closed in mid-movement.
  const Subscription watching = game->world.On(Phase::Draw, [&] {
    for (const TaskView* row : game->world.All<TaskView>())
      if (row->TaskEntity->TaskId == "mend" && row->Owner().FindChild("Card")->LocalScale().x > 0)
        places.insert(row->Owner().LocalPosition().y);
  });
  player->Tap("Close");
  player->Wait(0.5);
  EXPECT_EQ(places.size(), 1u);
  EXPECT_FALSE(Get<IPopupViewManager>()->IsPopups());
  EXPECT_EQ(StatusOf("knock"), TaskStatus::Completed);
  EXPECT_EQ(StatusOf("mend"), TaskStatus::Available);
}

TEST_F(MissionRoad, WhatIsFreeHasNoPriceInTheJournal) {
  OpenJournal();
  std::map<std::string, bool> hasPrice;
  for (const TaskView* row : game->world.All<TaskView>())
    hasPrice[row->TaskEntity->TaskId] = row->Owner().FindChild("Card/Start/Star")->IsActive();
  EXPECT_EQ(hasPrice,
            (std::map<std::string, bool>{{"knock", false}, {"mend", true}, {"quiz", false}, {"water", true}}));
}

TEST_F(MissionRoad, WithTooFewStarsTheJournalLeadsToALevel) {
  OpenJournal();
  player->Tap("Go");
  player->SeePopup("HowToPlayPopup");
  player->Tap("Play");
  player->SeePopup("OndrelleGamePlayTutorialPopup");
  EXPECT_EQ(Shown(), "");
  player->Play(Player::Skill::Attentive);
  player->SeePopup("WinPopup");
  EXPECT_EQ(Shown(), "StarMeter");
  EXPECT_EQ(StarsShown(), "0") << "the star has yet to fly there";
  player->Tap("Continue");
  player->See("Level 2");
  EXPECT_EQ(StarsShown(), "1");
  player->Wait(1);
  // Offered means that the bubble shows; with 1 star it cannot be paid yet.
  EXPECT_TRUE(IsOffered("mend"));
}

TEST_F(MissionRoad, AWrongAnswerFadesAndCostsAGrade) {
  TapObject("left pot");
  player->See("Where is the key?");
  Answer("Look1");
  player->Wait(3);
  // The wrong look has been used up: tapping it again selects nothing, so no Confirm appears.
  player->Tap("Look1");
  EXPECT_EQ(game->world.Find("Choices/Confirm"), nullptr);
  player->Tap("Look3");
  player->See("Under the boot");
  player->Tap("Confirm");
  player->See("Level 1");
  EXPECT_TRUE(IsDone("quiz"));
  EXPECT_EQ(Trophies(TrophyStatus::Silver), 1);
  EXPECT_EQ(dynamic_cast<TasksManager&>(*Get<ITasksManager>()).GetCurrentChapter()->SilverTrophy, 1);
}

TEST_F(MissionRoad, TheAnswersOfARiddleAreNoTasks) {
  TapObject("left pot");
  for (const char* answer : {"Look1", "Look3"}) Answer(answer);
  player->See("Level 1");
  player->Tap("Journal");
  player->SeePopup("JournalPopup");
  std::vector<std::string> listed;
  for (const TaskView* row : game->world.All<TaskView>()) listed.push_back(row->TaskEntity->TaskId);
  EXPECT_THAT(listed, testing::UnorderedElementsAre("hello", "mend", "knock", "quiz", "water"));
}

TEST_F(MissionRoad, RestoresLiftTheTrophyAndAreAllUsedUp) {
  TapObject("left pot");
  for (const char* wrong : {"Look1", "Look2"}) Answer(wrong);
  // One tap uses up the restores at once and makes the trophy golden again despite two wrong
  // answers.
  player->Tap("Restore");  // three of them
  Answer("Look3");
  EXPECT_EQ(Trophies(TrophyStatus::Golden), 1);
  EXPECT_EQ(Get<TrophiesManager>()->GetAvailableRestoreAmount(), 0);
}

// --- a hasty player

TEST_F(MissionRoad, OfQuickTapsOnlyTheFirstCounts) {
  // Touches the spot whether or not the button can be tapped, one frame per touch, so five touches
  // fall within a few frames.
  const auto tap = [&](const std::string& what) {
    player->Touch(Player::MiddleOf(what == "mend" || what == "knock" ? Bubble(what) : Find(what)), Player::FrameTime);
  };
  GiveStars(4);
  player->Wait(2);
  for (const std::string first : {"mend", "Journal", "Pulse/Play"}) {
    SCOPED_TRACE(first);
    Start();
    tap(first);
    for (const char* next : {"Pulse/Play", "Journal", "mend", "knock"}) tap(next);
    player->Wait(4);
    // Mend takes 2 of the 4 stars in the first pass. The Start of the next one breaks the mission
    // off, which returns them, so the later passes find 4 again.
    EXPECT_EQ(StarsShown(), first == "mend" ? "2" : "4");
    EXPECT_FALSE(IsDone("knock"));
    EXPECT_EQ(game->world.ActiveScene().name == "ZudaDerGameScene", first == "Pulse/Play");
    EXPECT_LE(game->world.All<JournalPopupView>(Include::Inactive).size(), first == "Journal" ? 1u : 0u);
  }
}

TEST_F(MissionRoad, WhoTapsOnUntilAPaidMissionBeginsStartsNothingElse) {
  GiveStars(2);
  TapObject("chair");
  // Keeps tapping the door while the paid stars are on their way and beyond, 300 frames in a row;
  // knock is free and would start on a tap that got through.
  for (int frame = 0; frame < 300; ++frame) {
    TapObject("door");
    player->Wait(Player::FrameTime);
  }
  EXPECT_EQ(Shown(), "Choices");
  EXPECT_FALSE(IsDone("knock"));
}

TEST_F(MissionRoad, UntilAPaidMissionBeginsNothingElseTakesTheScreen) {
  for (const char* profile : {"story", "panels"}) {
    SCOPED_TRACE(profile);
    Start(profile);
    GiveStars(2);
    player->Wait(1);
    TapObject("chair");
    // Rewards that come and go in between end with a signal that must not give the buttons back
    // too early.
    After(StartCollectingRewardsSignal{{Star()}, false});
    After(EndCollectingRewardsSignal{});
    // A button that the profile does not show is skipped.
    for (int frame = 0; frame < 30; ++frame)
      for (const char* button : {"Buttons/Shop", "Pulse/Play"})
        if (const Object* there = game->world.Find(button)) player->Touch(Player::MiddleOf(*there), Player::FrameTime);
    player->Wait(3);
    player->SeeNoPopup();
    EXPECT_EQ(game->world.ActiveScene().name, "Region01Scene");
    EXPECT_EQ(Shown(), "Choices");
  }
}

TEST_F(MissionRoad, AJournalThatHasStartedATaskDoesNotComeBack) {
  GiveStars(2);
  OpenJournal();
  player->Tap("Go");
  player->Tap("Look1");
  player->Tap("Confirm");
  player->Wait(3);
  // If the first journal had been kept to return after the mission, closing this one would bring
  // it up.
  OpenJournal();
  player->Tap("Close");
  player->SeeNoPopup();
}

TEST_F(MissionRoad, ATaskThatIsPaidInTheJournalStartsThoughItsTimeRunsOut) {
  GiveStars(1);
  OpenJournal();
  for (const TaskView* row : game->world.All<TaskView>())
    if (row->TaskEntity->TaskId == "water") row->Owner().InChildren<Button>()->Click();
  // A single leap past water's remaining time. The star was paid before, so the mission still
  // begins.
  game->world.Step(110);
  player->Wait(3);
  EXPECT_EQ(StarsShown(), "0");
  EXPECT_TRUE(IsDone("water"));
}

TEST_F(MissionRoad, ATaskWhoseTimeRunsOutLeavesTheOpenJournal) {
  OpenJournal();
  const auto isListed = [&](const std::string& id) {
    return std::ranges::any_of(game->world.All<TaskView>(),
                               [&](const TaskView* row) { return row->TaskEntity->TaskId == id; });
  };
  EXPECT_TRUE(isListed("water"));
  game->world.Step(110);
  player->Wait(0.5);
  EXPECT_FALSE(isListed("water"));
  EXPECT_TRUE(isListed("mend"));
}

TEST_F(MissionRoad, ATapOnABubbleEndsAChangeOfLook) {
  GiveStars(2);
  TapObject("chair");
  player->Tap("Look1");
  player->Tap("Confirm");
  player->Wait(3);
  ASSERT_TRUE(Get<IServices>()->UpgradeService->CreateChangeSkinProcess("chair"));
  player->Tap("Look2");
  // Look2 is tried on but not confirmed. Starting another mission ends the change, and the chair
  // keeps Look1, index 0.
  TapObject("left pot");
  player->See("Where is the key?");
  Answer("Look3");
  player->Wait(1);
  EXPECT_EQ(Shown(), All);
  EXPECT_EQ(Get<IServices>()->World->GetMapObjectById("chair")->CurrentLook().stateIndex, 0);
}

TEST_F(MissionRoad, AMissionMayCoolDownAndComeBackDuringALevel) {
  player->Tap("Level 1");
  player->Tap("Got it!");
  // Two leaps, each with time to react: 110 s end water's offer and 60 s its cool-down, while the
  // map is not the active scene.
  for (const int seconds : {110, 60}) {
    game->world.Step(seconds);
    player->Wait(0.1);
  }
  player->Play(Player::Skill::Hopeless);
  player->Tap("Give up");
  player->SeePopup("LosePopup");
  player->Tap("Leave");
  player->SeeScene("Region01Scene");
  player->Wait(1);
  EXPECT_EQ(Shown(), All);
  EXPECT_TRUE(IsOffered("water"));
}

}  // namespace
}  // namespace lumora
