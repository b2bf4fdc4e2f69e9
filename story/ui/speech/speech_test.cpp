/*
 * Tests bubbles in a running scene, opened by story nodes or straight through the manager. The
 * fixture adds one person, Wren, and helpers that open a bubble over her, move her to a pixel of
 * the screen, measure a body and add a panel with a zone. The tests then let time pass and check
 * texts, places, tails and how often the closing callback ran.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/widgets/text.h"
#include "story/map/people/npc_view.h"
#include "story/test_screen.h"
#include "story/ui/speech/bubble_manager.h"
#include "story/ui/speech/bubble_target.h"
#include "story/ui/speech/story_bubble_view.h"

namespace lumora {
namespace {

using testing::HasSubstr;

class SpeechBubbles : public testing::Test, protected TestScreen {
 protected:
  StoryBubbleView& Open(OpenBubbleParameters parameters) {
    StoryBubbleView& bubble = services->BubbleManager->ShowBubble(*wren.BubbleTarget(), std::move(parameters));
    // Gives the bubble time to grow, as the corners that BodyOf measures scale with it.
    Wait(0.5);
    return bubble;
  }
  void MoveTo(Vec2 onScreen) {
    wren.Owner().SetPosition(The<Camera>().ScreenToWorld(onScreen));
    Wait();
  }
  static Rect BodyOf(const StoryBubbleView& bubble, const char* part = "Speech") {
    const Object::Corners corners = bubble.Owner().FindChild(part)->WorldCorners();
    return Rect::Between({corners.bottomLeft.x, corners.bottomLeft.y}, {corners.topRight.x, corners.topRight.y});
  }
  Object& AddZone(Rect place) {
    Object& panel = world.Create("Panel");
    panel.Add<Canvas>();
    Object& zone = world.Create("Zone", &panel);
    zone.SetPlace({{}, {}, {}, place.Min(), place.Size()});
    zone.Add<BubbleIgnoreZone>();
    // The handler enlists only the zones it finds at that moment, so the zone has to be in the
    // panel by now.
    services->BubbleManager->OnPanelOpenHandler(panel);
    return panel;
  }

  NpcView& wren = AddPerson("Wren");
};

TEST_F(SpeechBubbles, AnActionLastsAsLongAsItsBubble) {
  // The first action finds nobody, which leaves one error and does not keep the second from
  // running.
  Play({R"("class": "BubbleNpcActionNode", "values": {"npc": "Nobody"})",
        R"("class": "BubbleNpcActionNode", "values": {"npc": "Wren", "text": "Oh!", "duration": 2})"});
  Wait(2);
  EXPECT_TRUE(Shows("Oh!"));
  EXPECT_FALSE(IsOver());
  // The two seconds count from the end of the growing, so this remainder covers the growing as
  // well as the shrinking.
  Wait(0.6);
  EXPECT_FALSE(Shows("Oh!"));
  EXPECT_TRUE(IsOver());
  ASSERT_EQ(game.errors.size(), 1u);
  EXPECT_THAT(game.errors[0], HasSubstr("Can not show bubble"));

  // A duration of 0 keeps the bubble open until resetting the nodes hides it.
  Play({R"("class": "BubbleNpcActionNode", "values": {"npc": "Wren", "text": "Um", "duration": 0})"});
  Wait(5);
  EXPECT_TRUE(Shows("Um"));
  ResetNodes();
  Wait(0.5);
  EXPECT_FALSE(Shows("Um") || IsOver());
}

TEST_F(SpeechBubbles, ALongLineWrapsAndAShortOneKeepsItsWidth) {
  for (const BubbleType type : {BubbleType::Speech, BubbleType::Thought}) {
    Text& brief = *Open({type, "Oh!"}).Owner().InChildren<Text>();
    // A line within the limit leaves the layout item switched off, so the text has its own width.
    EXPECT_EQ(brief.Owner().GetRect().width, brief.PreferredWidth());
    Text& wordy = *Open({type, "Mind the step, it bites when it has not been swept."}).Owner().InChildren<Text>();
    EXPECT_EQ(wordy.Owner().GetRect().width, 520);
    EXPECT_GT(wordy.LineCount(), 1);
  }
}

TEST_F(SpeechBubbles, ItsBodyStaysOnAnyScreenWithItsTailTowardsTheSpeaker) {
  world.Use<Drawing>().SetScreenSize({540, 1170});
  Play(
      {R"("class": "BubbleNpcActionNode", "values": {"npc": "Wren", "text": "Hello!", "duration": 0, "padding": 0.1})"});
  Wait(0.5);
  const StoryBubbleView& bubble = The<StoryBubbleView>();
  // Wren is far off the screen here, so the body stops at the margin: 0.1 of 540 is 54, and 0.1 of
  // 1170 is 117. The body is above her, so the lower tail shows.
  MoveTo({-500, -500});
  EXPECT_NEAR(BodyOf(bubble).x, 54, 0.1);
  EXPECT_NEAR(BodyOf(bubble).y, 117, 0.1);
  EXPECT_TRUE(bubble.Owner().FindChild("Speech/TailBottom")->IsActive());

  MoveTo({2000, 2000});
  // The far margins are 540 - 54 = 486 and 1170 - 117 = 1053. Now the bubble is below and left of
  // her, hence the upper tail, mirrored.
  EXPECT_NEAR(BodyOf(bubble).Max().x, 486, 0.1);
  EXPECT_NEAR(BodyOf(bubble).Max().y, 1053, 0.1);
  EXPECT_FALSE(bubble.Owner().FindChild("Speech/TailBottom")->IsActive());
  EXPECT_EQ(bubble.Owner().FindChild("Speech/TailTop")->LocalScale().x, -1);
}

TEST_F(SpeechBubbles, ItGivesWayToPanelsTowardsTheMiddle) {
  Object& second = AddZone({250, 800, 100, 400});
  AddZone({0, 800, 200, 400});
  MoveTo({100, 900});
  const Object& bubble = Open({BubbleType::Exclamation}).Owner();
  // The second zone ends at 350, and the gap is 1% of a width of 1080, so 350 + 10.8.
  EXPECT_NEAR(bubble.Position().x, 360.8, 0.1);
  // Switching the panel off takes its zone from the list. Each frame starts again from the
  // target's place, so the bubble returns to the edge of the first zone, 200 + 10.8.
  second.SetActive(false);
  Wait();
  EXPECT_NEAR(bubble.Position().x, 210.8, 0.1);
}

TEST_F(SpeechBubbles, ItFollowsAtOnceSlowlyOrNotAtAll) {
  using enum BubbleMovementType;
  // One unit is 192 pixels, so an offset of 0.5 adds 96. A full history of three with a weight of
  // 0.5 goes 0.5 / 4 of the way in a frame; in the last case the weight is capped at 4, and 4 / 8
  // of 192 is 96.
  const std::pair<BubblePlacement, float> cases[] = {
      {{.Offset = {0.5f, 0}}, 592 + 96},
      {{.Offset = {}, .MovementType = Stand}, 400},
      {{.Offset = {}, .MovementType = SmoothFilter, .FilterSize = 3, .FilterFactor = 0.5f}, 400 + 192 * 0.5f / 4},
      {{.Offset = {}, .MovementType = SmoothFilter, .FilterSize = 7, .FilterFactor = 1, .DistanceFactor = 9}, 496}};
  for (const auto& [placement, x] : cases) {
    MoveTo({400, 900});
    StoryBubbleView& bubble = Open({.Type = BubbleType::Indicator, .Placement = placement});
    MoveTo({592, 900});  // one unit of the world
    EXPECT_NEAR(bubble.Owner().Position().x, x, 0.1);
    bubble.HideBubble();
  }
}

TEST_F(SpeechBubbles, ItClosesOnceHoweverItEnds) {
  int closed = 0;
  const OpenBubbleParameters counted{.Text = "Bye", .OnClose = [&] { ++closed; }};
  // Three ends follow, each adding one to the count: the bubble's object is destroyed, the bubble
  // is hidden, and its target is destroyed.
  world.Destroy(Open(counted).Owner());
  Wait();
  EXPECT_EQ(closed, 1);

  const Ref bubble(Open(counted));
  bubble->HideBubble();
  Open(counted);
  world.Destroy(*wren.Owner().Get<BubbleTarget>());
  Wait(0.5);
  EXPECT_EQ(closed, 3);
  EXPECT_FALSE(bubble || Shows("Bye"));
  EXPECT_EQ(game.errors.size(), 0u);
}

}  // namespace
}  // namespace lumora
