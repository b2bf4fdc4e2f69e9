/*
 * Plays dialog lines through the real view and checks what a player would see, tap by tap. The
 * fixture builds the lines as JSON, waits with Read() until a line may be tapped away, and sums up
 * portraits and name plates in Seen(). The tests cover the pace of the letters, double taps,
 * people who are missing, and lines broken off midway. The last test leaves this fixture and runs
 * a line on a map, to watch the speaker's gestures.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/text.h"
#include "engine/assets/content.h"
#include "engine/graphs/graph_asset.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/story.h"
#include "story/map/people/npc_view.h"
#include "story/missions/actions/action_node.h"
#include "story/story_modules.h"
#include "story/test_people.h"
#include "story/test_screen.h"
#include "story/testing.h"
#include "story/ui/dialog/character_slots.h"
#include "story/ui/dialog/dialog_view.h"
#include "story/ui/panels/ui_navigation.h"
#include "story/ui/speech/story_bubble_view.h"

namespace lumora {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class StoryDialog : public testing::Test, protected TestScreen {
 protected:
  StoryDialog() {
    // The x of each person matters: the first test expects the speech bubble at 300 for Pip and at
    // 800 for Odile.
    AddPerson("Pip", {300, 1200});
    AddPerson("Odile", {800, 1200});
  }
  // An empty name leaves the slot empty.
  static std::string Line(const std::string& left, const std::string& right, int slot, const std::string& words,
                          const std::string& more = "") {
    const auto who = [](const std::string& name) {
      return Compose(R"({{"Enabled": {0}, "NpcName": "{1}", "NpcSpriteName": "laugh"}})",
                     {name.empty() ? "false" : "true", name});
    };
    // Doubled braces come out as single ones. `more` goes in right behind the message, so it has
    // to begin with its own comma, as `Closing` does.
    return Compose(R"("class": "ShowDialogActionNode", "values": {{"slot1": {0}, "slot4": {1}, "active_slot": "Slot{2}",
                      "message": "{3}"{4}}})",
                   {who(left), who(right), std::to_string(slot), words, more});
  }
  static constexpr const char* Closing = R"(, "close": true)";

  DialogView& View() { return Ui().GetIDialogView(); }
  template <class T>
  T& Part(const std::string& path) {
    return *View().Owner().FindChild(path)->Get<T>();
  }
  Text& Message() { return Part<Text>("Stage/Box/Message"); }
  // Returns the seconds it took. The view waits for a tap only after the last letter and a short
  // rest, so the whole message shows by then.
  double Read() {
    return WaitUntil([&] { return View().IsWaitingForTap(); });
  }
  // What the player sees: portraits by their slots, and the names on the plates.
  std::string Seen() {
    // Gives the portraits and plates time to fade, since whatever still has some alpha counts as
    // seen.
    Wait(0.4);
    std::string seen;
    for (const std::string slot : {"1", "2", "3", "4"}) {
      // "1Pip4" reads: portraits in slots 1 and 4, and the plate of slot 1 says Pip. An empty
      // string is an open stage without portraits and names, which differs from "closed".
      if (Part<CanvasGroup>("Stage/Slots/" + slot).alpha > 0 &&
          Part<Image>("Stage/Slots/" + slot + "/Riser/Pose/Portrait").IsEnabled())
        seen += slot;
      if (Part<CanvasGroup>("Stage/Plates/" + slot).alpha > 0)
        seen += Part<Text>("Stage/Plates/" + slot + "/Name").text;
    }
    return Part<CanvasGroup>("Stage").alpha > 0 ? seen : "closed";
  }
};

TEST_F(StoryDialog, AConversationGoesOnTapByTap) {
  // The third line disables slot 1, so Pip has to go while Odile stays.
  Play({Line("Pip", "Odile", 1, "Hello."), Line("Pip", "Odile", 4, "Hm."), Line("", "Odile", 4, "Gone.", Closing)});
  Read();
  EXPECT_EQ(Seen(), "1Pip4");
  EXPECT_EQ(Part<Image>("Stage/Slots/1/Riser/Pose/Portrait").sprite,
            The<NpcView>().DialogSprites()->GetSpriteByName("laugh"));
  EXPECT_NEAR(The<StoryBubbleView>().Owner().Position().x, 300, 1);
  Wait(40);  // nobody hurries the reader
  Tap();
  Read();
  EXPECT_EQ(Seen(), "14Odile");
  EXPECT_EQ(Message().text, "Hm.");
  EXPECT_NEAR(The<StoryBubbleView>().Owner().Position().x, 800, 1);
  Tap();
  Read();
  EXPECT_EQ(Seen(), "4Odile");
  Tap();
  // The last tap starts the closing, which takes several steps; the line is over somewhat later.
  EXPECT_FALSE(IsOver());
  WaitUntil([&] { return IsOver(); });
  EXPECT_EQ(Seen(), "closed");
  EXPECT_THAT(world.All<StoryBubbleView>(), IsEmpty());
  EXPECT_THAT(game.errors, IsEmpty());
}

TEST_F(StoryDialog, NoWaitIsLongerThanHalfASecond) {
  const auto secondsUntil = [this](const std::string& words) {
    const int letters = static_cast<int>(words.size());
    // At least, not exactly: the view adds three letters a frame without a cap, so a text of 200
    // letters would end at 201.
    return WaitUntil([&] { return Message().text == words && Message().visibleLetters >= letters; });
  };
  Play({Line("Pip", "Odile", 1, "Hello."), Line("Pip", "Odile", 4, "Hm.", Closing)});
  EXPECT_LT(secondsUntil("Hello."), 0.5);
  Read();
  Tap();
  EXPECT_LT(secondsUntil("Hm."), 0.3);
  // Once the letters are out only the rest of 0.3 seconds remains, which leaves 0.05 to spare.
  EXPECT_LT(Read(), 0.35);
  Tap();
  EXPECT_LT(WaitUntil([&] { return IsOver(); }), 0.5);
}

TEST_F(StoryDialog, LettersComeByThreesAndATapBringsTheRest) {
  Play({Line("Pip", "", 1, std::string(100, 'o'))});
  WaitUntil([&] { return !Message().text.empty(); });
  EXPECT_EQ(Message().visibleLetters, 3);
  Wait();
  EXPECT_EQ(Message().visibleLetters, 6);

  View().LockInput = true;
  Tap();
  // The locked tap takes two frames, in which the letters go on at their usual pace, from 6 to 12.
  // The same tap unlocked brings all 100.
  EXPECT_EQ(Message().visibleLetters, 12);
  View().LockInput = false;
  Tap();
  EXPECT_EQ(Message().visibleLetters, 100);
  Wait(1);
  // The tap that completed the text must not also finish the line.
  EXPECT_FALSE(IsOver());
  Tap();
  Wait();
  EXPECT_TRUE(IsOver());
  // Without `Closing` the line ends but the stage stays open for the next one.
  EXPECT_TRUE(View().IsOpen());
}

TEST_F(StoryDialog, ADoubleTapSwallowsNoLine) {
  const std::string lengthy(200, 'o');
  // Each gap is shorter than both rests of the view, 0.3 seconds after plain printing and 0.4
  // after a tap that completed the text, so the second tap has to be ignored.
  for (const double gap : {0.02, 0.1, 0.25}) {
    SCOPED_TRACE(gap);
    const auto tapTwice = [&] {
      Tap();
      Wait(gap);
      Tap();
      Wait(0.1);
    };
    Play({Line("Pip", "", 1, lengthy), Line("Pip", "", 1, "Oh!"), Line("Pip", "", 1, "Bye.", Closing)});
    WaitUntil([&] { return Message().text == lengthy; });
    // 200 letters take 67 frames, so the first tap falls into the printing and the second into the
    // rest after it.
    tapTwice();
    EXPECT_EQ(Message().text, lengthy);
    EXPECT_EQ(Message().visibleLetters, 200);
    Read();
    // Now the first tap goes on to "Oh!", whose three letters are out in one frame; the second
    // must not take it away.
    tapTwice();
    EXPECT_EQ(Message().text, "Oh!");
    Read();
    Tap();
    Read();
    Tap();
    WaitUntil([&] { return IsOver(); });
  }
}

TEST_F(StoryDialog, IsNotTappedThroughAWindowOfTheTesters) {
  Play({Line("Pip", "", 1, "Hello.")});
  Read();
  Object& window = world.Create("Window");
  window.Add<Canvas>().sortingLayer = "Testers";
  window.Add<Image>();
  Tap();
  Wait();
  EXPECT_TRUE(View().IsWaitingForTap());
  // The same tap works once the window is gone, so it was the window that held it back.
  world.Destroy(window);
  Wait(0.7);
  Tap();
  Wait();
  EXPECT_FALSE(View().IsWaitingForTap());
}

TEST_F(StoryDialog, WhoTakesTheSpeakersSlotHasHisOwnNameAndPortraitOrNone) {
  Play({Line("Pip", "", 1, "I go."), Line("Odile", "", 1, "I come."), Line("Nobody", "", 1, "")});
  Read();
  Tap();
  Read();
  // Slot 1 was speaking already, so its view does not activate anew, yet the plate has to change
  // from Pip to Odile.
  EXPECT_EQ(Seen(), "1Odile");
  Tap();
  Read();
  // The stage is open, but no one stands there. The empty message is waited for like any other.
  EXPECT_EQ(Seen(), "");
  EXPECT_THAT(world.All<StoryBubbleView>(), IsEmpty());
  EXPECT_THAT(game.errors, ElementsAre("Can't get npc Nobody"));
}

TEST_F(StoryDialog, TheLineOfOneWhoIsNotThereToGestureStillWaitsToBeRead) {
  // The gesture is asked of a person who does not exist. That has to give one error and must not
  // hold up the line.
  Play({R"("class": "ShowDialogActionNode", "values": {"message": "Boo.", "close": true,
           "slot1": {"Enabled": true, "NpcName": "Nobody", "PlayDialogAnimation": true, "DialogAnimation": 3}})"});
  Read();
  EXPECT_FALSE(IsOver());
  Tap();
  WaitUntil([&] { return IsOver(); });
  EXPECT_THAT(std::exchange<std::vector<std::string>>(game.errors, {}),
              ElementsAre(testing::HasSubstr("Can't get npc Nobody")));
}

TEST_F(StoryDialog, ALineThatIsUndoneClosesTheDialog) {
  Play({Line("Pip", "", 1, "Well,")});
  Read();
  ResetNodes();
  Tap();
  EXPECT_EQ(Seen(), "closed");
  // Undone is not the same as done: the dialog closes, but the line does not count as over.
  EXPECT_FALSE(View().IsOpen() || IsOver());
  EXPECT_THAT(world.All<StoryBubbleView>(), IsEmpty());
}

TEST_F(StoryDialog, ALineShowsAtWhateverMomentTheOneBeforeWasBrokenOff) {
  // Three times 8 moments, from 0 to 0.49 seconds into the closing, so that the new line cuts in
  // at many different steps of it.
  for (const double shownFor : {0.05, 0.28, 1.0}) {
    for (double closingFor = 0; closingFor < 0.5; closingFor += 0.07) {
      SCOPED_TRACE(std::to_string(shownFor) + " " + std::to_string(closingFor));
      Play({Line("Pip", "", 1, "Well,")});
      Wait(shownFor);
      ResetNodes();
      Wait(closingFor);
      Play({Line("Pip", "", 1, "Again.", Closing)});
      Read();
      // Asserts, since each round builds on the one before; the trace names the pair of times that
      // failed.
      ASSERT_EQ(Seen(), "1Pip");
      ASSERT_EQ(Message().color.a, 1);
      Tap();
      WaitUntil([&] { return IsOver(); });
    }
  }
}

TEST_F(StoryDialog, TheSplitScreenAndTheBarsComeAndGoWithIt) {
  const std::string staged = R"(, "split_screen_background": "art/panel", "cinematic_view": [100, 200], )";
  Play({Line("Pip", "", 1, "Here,", staged + R"("split_screen_percent": 50)"),
        Line("Pip", "", 1, "and there.", staged + R"("split_screen_percent": 400)" + Closing)});
  const Object &split = *View().Owner().FindChild("SplitScreen"), &bar = *View().Owner().FindChild("LetterBox/Bottom");
  Read();
  // 50 percent is half of the full way of 768. The 400 percent of the second line are cut to 100
  // and give -768.
  EXPECT_EQ(split.GetPlace().position.x, -384);
  EXPECT_EQ(bar.GetRect().height, 200);
  Tap();
  // Longer than the 0.2 seconds the split screen takes to move between messages.
  Wait(0.4);
  EXPECT_EQ(split.GetPlace().position.x, -768);
  Tap();
  Wait(1);
  EXPECT_FALSE(split.IsActive());
  EXPECT_EQ(bar.GetRect().height, 0);
}

// Stands in for the map's texts: shows nothing and never calls back.
struct NoTitles : ITextViewManager {
  void ShowText(const TextEntity&, Callback) override {}
  void HideText(const TextEntity&, Callback) override {}
};

TEST(StoryDialogOnAMap, TheSpeakerGoesThroughItsGesturesWhileTheLineWaits) {
  TestPeopleScene map;
  map.modules.insert(map.modules.end(), {VarovUvazedeUIModule(), ViewsModule()});
  map.files.push_back(GraphFile("line", R"({"id": "line", "class": "ShowDialogActionNode", "values": {"slot2": {
      "Enabled": true, "NpcName": "Ada", "PlayDialogAnimation": true, "DialogAnimationDelay": 1, "DialogAnimation": 3,
      "DialogAnimationDuration": 1, "AnimationQueue": [{"Animation": 4, "Duration": 1}, {"Animation": 0}]}}})",
                                ""));
  map.Load();
  const NpcView& ada = map.Put("Ada", {2.5f, 2.5f});
  World& world = map.game->world;
  GraphOwner& owner = world.Create("Line").Add<GraphOwner>();
  owner.SetGraph(*world.Use<Assets>().Load<GraphAsset>("line"));
  map.Wait();

  ASSERT_TRUE(OpenContent(world, Device::FindShippedFiles()));
  map.game->project.Bind<ITextViewManager>().To<NoTitles>();
  map.services->UINavigation =
      std::make_shared<UINavigationService>(map.game->project.Unowned(), ViewServices{map.services->Localization, {}});
  BaseActionNode& line = *owner.GetGraph().First<BaseActionNode>();
  map.game->project.Inject(line);
  line.InjectServices(map.storyService);
  // Starts the node through its input port; by now it must have its injected objects and services.
  line.Inputs()[FindPort(line.Inputs(), "In", line, "input")].run();

  std::string gesturing;
  for (int i = 0; i < 5; ++i) {
    map.Wait(0.8);
    gesturing += ada.IsIdle() ? '-' : 'g';
  }
  // The samples lie at 0.8, 1.6, 2.4, 3.2 and 4 seconds. After a delay of 1 second two gestures of
  // 1 second each run until 3, so the second and third samples find Ada moving.
  EXPECT_EQ(gesturing, "-gg--");
  // Nobody tapped, so the line outlasts the gestures.
  EXPECT_TRUE(line.IsProcessing());
  EXPECT_THAT(map.game->errors, IsEmpty());
}

}  // namespace
}  // namespace lumora
