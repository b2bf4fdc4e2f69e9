/*
 * Drives the story panels on a test screen. The tests play action nodes written as JSON or call
 * the navigation service directly, let time pass with Wait, and then look at what is shown, where
 * taps land and whether the played actions are over. Values read in the middle of a movement are
 * compared with a tolerance, because movements advance frame by frame.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/objects/template.h"
#include "engine/widgets/controls.h"
#include "framework/contracts/levels.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/test_screen.h"
#include "story/ui/dialog/dialog_view.h"
#include "story/ui/panels/hud_panel.h"
#include "story/ui/panels/notification_panel.h"
#include "story/ui/panels/screen_effects.h"
#include "story/ui/panels/ui_navigation.h"
#include "story/ui/panels/upgrade_panel.h"
#include "story/ui/speech/bubble_target.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class StoryPanels : public testing::Test, protected TestScreen {
 protected:
  // Needs an open HUD, and the path must name an existing child, since the result is dereferenced
  // at once.
  Object& OnHud(const std::string& path) { return *The<HudPanel>().Owner().FindChild(path); }
  float Cover() { return OnHud("Fade").Get<Image>()->color.a; }
  // Probes one point, at half of the 1080 width that the bars span; if no widget is hit there, the
  // map gets the tap.
  bool ReachesTheMap() { return world.Use<lumora::Ui>().HitsAt({540, 960}).empty(); }
  void TapOn(const Object& object) { Tap({object.Position().x, object.Position().y}); }
  // Gives the fields of a node without the braces around them, as Play takes them.
  static std::string Fade(const std::string& values) {
    return R"("class": "ScreenFadeActionNode", "values": {)" + values + '}';
  }
  // The comma after the template means that values must hold at least one field.
  static std::string Note(const std::string& values) {
    return R"("class": "ShowNotificationActionNode", "values": {"notification_template": "UI/Story/Notification", )" +
           values + '}';
  }
};

TEST_F(StoryPanels, TheHudIsOpenedOnceByWhoeverNeedsItFirst) {
  std::vector<Object*> opened;
  Ui().OnPanelOpen.On([&](Object& panel) { opened.push_back(&panel); }).Forever();
  const Ref dialog(Ui().GetIDialogView());
  Ui().OpenHudPanel();
  // OnPanelOpen fires at each use of the HUD, so it is told twice, once for the dialog and once
  // for the opening. Both times it must be the same object, the parent of the dialog.
  EXPECT_THAT(opened, ElementsAre(dialog->Owner().Parent(), dialog->Owner().Parent()));
  EXPECT_TRUE(ReachesTheMap());

  Ui().CloseAll();
  EXPECT_NE(dialog, &Ui().GetIDialogView());
  // The closed dialog may still exist right after CloseAll, so its reference is checked after a
  // step of time.
  Wait();
  EXPECT_FALSE(dialog);
}

TEST_F(StoryPanels, TheHudsButtonsLeadToTheJournalAndToALevel) {
  int levels = 0;
  game.project.Get<SignalBus>()->On<LevelStartRequestSignal>([&](const auto&) { ++levels; }).Forever();
  Ui().OpenHudPanel();
  The<HudPanel>().OnMissionClick();
  The<HudPanel>().LoadLevel();
  EXPECT_EQ(std::pair(journalsOpened, levels), std::pair(1, 1));
}

TEST_F(StoryPanels, AFadeCoversTheMapAndTakesItsTapsUntilItIsTakenAway) {
  // With a time of 1 the cover is about 0.5 after 0.5 seconds. After 1.1 seconds the action is
  // over, yet the cover stays and keeps taking the taps.
  Play({Fade(R"("fade_time": 1)")});
  Wait(0.5);
  EXPECT_NEAR(Cover(), 0.5, 0.04);
  EXPECT_FALSE(IsOver());
  Wait(0.6);
  EXPECT_TRUE(IsOver());
  EXPECT_FALSE(ReachesTheMap());

  // A time of 0 goes straight to the end, which for a FadeOut is an alpha of 0 and a map that can
  // be tapped again.
  Play({Fade(R"("fade_type": "FadeOut", "fade_time": 0)")});
  Wait();
  EXPECT_TRUE(IsOver() && ReachesTheMap());
  EXPECT_EQ(Cover(), 0);
}

TEST_F(StoryPanels, AFadeThatIsUndoneOrReplacedJumpsToItsEnd) {
  Play({Fade("")});
  Wait(0.1);
  ResetNodes();
  EXPECT_EQ(Cover(), 1);
  Wait(1);
  // The fade has jumped to its end, but an action that was undone must not count as finished.
  EXPECT_FALSE(IsOver());

  std::string ended;
  ScreenFadeActionModel fade;
  Ui().ShowScreenFade(fade, [&] { ended += "in "; });
  Wait(0.1);
  fade.FadeType = FadeType::FadeOut;
  fade.FadeTimeInSeconds = 0.2f;
  // The second fade completes the first, which adds "in " at once; its own end adds "out" after
  // 0.2 seconds.
  Ui().ShowScreenFade(fade, [&] { ended += "out"; });
  Wait(2);
  // No fade is under way by now, so this must not call back again.
  Ui().CompleteFade();
  EXPECT_EQ(ended, "in out");
  EXPECT_EQ(Cover(), 0);
}

TEST_F(StoryPanels, TheBarsGrowAndShrinkInTheirTime) {
  // The first node grows the bars in one second. The second waits its delay of 1 after that and
  // then hides them at once, at about 2 seconds. So the top is at 0.5 * 100 = 50 after 0.5
  // seconds, the bottom still at 200 after 1.5, and at 0 after 2.1.
  Play({R"("class": "LetterBoxActionNode", "values": {"transition_type": "Show", "size": [100, 200]})",
        R"("class": "LetterBoxActionNode", "values": {"delay": 1, "transition_seconds": 0, "size": [100, 200]})"});
  Wait(0.5);
  EXPECT_NEAR(OnHud("LetterBox/Top").GetRect().height, 50, 4);
  Wait(1);
  EXPECT_EQ(OnHud("LetterBox/Bottom").GetRect().Size(), Vec2(1080, 200));
  Wait(0.6);
  EXPECT_EQ(OnHud("LetterBox/Bottom").GetRect().height, 0);
  EXPECT_TRUE(IsOver());
}

TEST_F(StoryPanels, ANotificationStaysForItsTime) {
  Play({Note(R"("title_text": "Open", "description_text": "The parlour", "idle_time": 2, "ui_alias": "missions")")});
  // The idle time of 2 starts after the show animation, so the note is still there at 2.3 seconds
  // and gone by 2.9.
  Wait(2.3);
  EXPECT_TRUE(Shows("Open") && Shows("The parlour"));
  Wait(0.6);
  EXPECT_TRUE(IsOver());
  EXPECT_FALSE(world.First<NotificationPanel>());
  // The alias belongs to the tap; a note that runs out by itself opens nothing.
  EXPECT_EQ(journalsOpened, 0);
}

TEST_F(StoryPanels, AnActionEndsWithItsMap) {
  const Ref speaker(*AddPerson("Wren").Owner().Get<BubbleTarget>());
  // Each action would last 9 seconds, so one that is over soon after the closing was ended by it
  // and not by its time.
  const std::string actions[] = {
      R"("class": "BubbleNpcActionNode", "values": {"npc": "Wren", "duration": 9})", Note(R"("idle_time": 9)"),
      Fade(R"("fade_time": 9)"),
      R"("class": "LetterBoxActionNode", "values": {"transition_type": "Show", "transition_seconds": 9})",
      R"("class": "LetterBoxActionNode", "values": {"transition_type": "Hide", "transition_seconds": 9})"};
  for (const std::string& action : actions) {
    Play({action});
    Wait(1);
    EXPECT_FALSE(IsOver()) << action;
    // The bubble in the first round hangs on a person and not on a panel, so the speaker has to go
    // as well. Later rounds find the reference empty.
    if (speaker) world.Destroy(*speaker);
    Ui().CloseAll();
    Wait(0.5);
    EXPECT_TRUE(IsOver()) << "or it is reported as stuck, in the middle of a level: " << action;
  }
}

TEST_F(StoryPanels, ANotificationWithoutATimeWaitsForATapWhichOpensItsAlias) {
  Play({Note(R"("ui_alias": "missions")")});
  Wait(0.1);
  Button& button = *The<NotificationPanel>().Owner().InChildren<Button>();
  // The show animation still runs after 0.1 seconds, so the panel is not waiting yet.
  button.Click();  // too early
  Wait(10);
  EXPECT_EQ(journalsOpened, 0);
  TapOn(button.Owner());
  // The tap before this one has ended the wait, so the journal must not open a second time.
  button.Click();  // and too late
  Wait(0.5);
  EXPECT_EQ(journalsOpened, 1);
  EXPECT_TRUE(IsOver());
}

TEST_F(StoryPanels, APanelCanBeClosedBeforeItsTime) {
  Play({Note(R"("title_text": "Open")")});
  Wait(1);
  // The note has no time and nobody taps it, so it is this call that ends it.
  Ui().ClosePanel(The<NotificationPanel>());
  Wait(0.1);
  EXPECT_FALSE(world.First<NotificationPanel>());
}

TEST_F(StoryPanels, ATappedObjectOpensItsAlias) {
  auto& object = world.Create("Desk").Add<MapObject>();
  // No object and an empty alias are passed over in silence; "missions" opens the journal, and
  // "shop", which has no entry, leaves the one error.
  Ui().ProcessClickOnObject(nullptr);
  for (const char* alias : {"", "missions", "shop"}) {
    object.model.openUiAlias = alias;
    Ui().ProcessClickOnObject(&object);
  }
  EXPECT_EQ(journalsOpened, 1);
  EXPECT_THAT(game.errors, ElementsAre(HasSubstr("Trying to get command for alias shop")));
}

TEST_F(StoryPanels, TheUpgradePanelTellsEachNewSelectionAndOneAnswer) {
  auto& sofa = world.Create("Sofa").Add<MapObject>();
  sofa.upgradeList.resize(3);
  for (int i = 0; i < 3; ++i) sofa.upgradeList[i].stateIndex = i;
  sofa.ProgressModel = sofa.NewProgress();
  UpgradeViewModel offer(sofa, false);
  offer.StartStateIndex = 2;
  std::string told;
  const auto open = [&] {
    return Ui().ShowUpgradePanel(
        offer, [&](int index) { told += std::to_string(index); }, [&] { told += " yes"; }, [&] { told += " no"; });
  };

  const Callback close = open();
  Wait(0.1);
  EXPECT_NEAR(OnHud("TopBar").GetPlace().position.y, 100, 12);
  Wait(0.5);
  // Tapping the views at 2 and then at 0 tells "2" and "0". Of the two answers clicked next just
  // the first counts, which makes "20 yes".
  for (const int look : {2, 0}) TapOn(world.All<UpgradeStateView>().at(look)->Owner());
  for (const char* answer : {"Tray/Confirm", "Tray/Discard"})
    The<UpgradePanel>().Owner().FindChild(answer)->Get<Button>()->Click();
  Wait(0.5);
  EXPECT_EQ(told, "20 yes");
  EXPECT_FALSE(world.First<UpgradePanel>());
  EXPECT_EQ(OnHud("TopBar").GetPlace().position.y, 0);

  // The panel is gone already, so its close callback must do nothing; the next line closes a new
  // panel in the moment it opens.
  close();
  open()();
  Wait();
  EXPECT_FALSE(world.First<UpgradePanel>());
}

TEST_F(StoryPanels, AnItemShowsItsLatestAmount) {
  Ui().OpenHudPanel();
  Object& item = world.Clone(world.Use<Assets>().Load<Template>("UI/Story/ResourcePackItem")->Top(), &OnHud("TopBar"));
  // The amounts are shown as plain digits with their sign: 1200 without a separator, and zero and
  // negative numbers too.
  for (const int amount : {0, 1200, -3}) {
    item.Get<ResourcePackItemView>()->SetAmount(amount);
    EXPECT_TRUE(Shows(std::to_string(amount)));
  }
}

TEST_F(StoryPanels, WhatWouldNeverCallBackIsRefused) {
  int count = 0;
  const auto mistakesOf = [&](const std::string& document) {
    const auto bundle =
        world.Use<Assets>().OpenBundle("bad" + std::to_string(++count), WriteZip({{"a.json", document}}));
    std::string told;
    for (const auto& mistake : bundle->Check()) told += mistake.reason;
    return told;
  };
  // The first three put an animator controller of another view in place and are refused by the
  // name of what it lacks. The fourth is a notification without a template, and the fifth names a
  // button where a vignette belongs.
  const std::pair<const char*, const char*> cases[] = {
      {R"({"template": "UI/Story/DialogView", "set": {"Stage/Box:Animator": {"controller": "UI/Story/motion/Note"}}})",
       "Show04"},
      {R"({"template": "UI/Story/Notification", "set": {":Animator": {"controller": "UI/Story/motion/Vignette"}}})",
       "OnHideCompleteState"},
      {R"({"template": "UI/Panels/UpgradePanel", "set": {":Animator": {"controller": "UI/Story/Dialog/Box"}}})",
       "ChangeView"},
      {R"({"class": "Graph", "nodes": [{"id": "a", "class": "ShowNotificationActionNode"}]})", "NotificationPanel"},
      {R"({"class": "Graph", "nodes": [{"id": "a", "class": "VignetteActionNode",
           "values": {"Vignette": {"VignetteSceneObject": "UI/Button"}}}]})",
       "expected a vignette"}};
  for (const auto& [document, reason] : cases) EXPECT_THAT(mistakesOf(document), HasSubstr(reason));
}

}  // namespace
}  // namespace lumora
