/*
 * Steps a World by hand and checks which letters the tweens' callbacks wrote and what values they
 * left. The fixture supplies the pieces: To() starts a linear tween on a float, Say() makes a
 * callback that records a letter, and Said() hands over the record and empties it. Time passes
 * through world.Step, directly or in frames of 0.02 seconds through Run(), so expected values
 * follow from elapsed time divided by duration. The last test reads a Curve without a world.
 */
#include "engine/time/tween.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/log.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

// The order of the fields matters: tweens refers into world, so world must be built first.
class TweenTest : public testing::Test {
 protected:
  // Writes a letter when it happens.
  std::function<void()> Say(const char* what) {
    return [=, this] { said += what; };
  }
  std::string Said() { return std::exchange(said, ""); }
  // The float is captured by reference and read or written later, so it must outlive the tween.
  // Linear easing makes the expected values simple shares of the way.
  Tween To(float& value, float to, double seconds) {
    return tweens.Value<float>([&] { return value; }, [&](float v) { value = v; }, to, seconds).With(Ease::Linear);
  }
  void Run(double seconds) {
    // Rounding guards the frame count: a quotient that comes out just below 3 for 0.06 seconds
    // still gives 3 frames.
    for (int i = 0; i < std::lround(seconds / 0.02); ++i) world.Step(0.02);
  }

  World world;
  Tweens& tweens = world.Use<Tweens>();
  std::string said;
  float a = 0, b = 0;
};

TEST_F(TweenTest, NothingRunsInsideCreationAndTheStartValueIsReadAtTheStart) {
  const Tween tween = To(a, 10, 0.1).OnStart(Say("s")).OnComplete(Say("c"));
  EXPECT_EQ(Said(), "");
  EXPECT_TRUE(tween.IsPlaying());
  // Set after creation but before the first step, so the tween runs from 8 to 10 and stands at 9
  // halfway. A start value read at creation would give 5.
  a = 8;
  world.Step(0.05);
  EXPECT_FLOAT_EQ(a, 9);
  world.Step(0.05);
  EXPECT_FLOAT_EQ(a, 10);
  EXPECT_EQ(Said(), "sc");
  EXPECT_TRUE(tween.IsComplete());
  EXPECT_FALSE(tween.IsActive());
}

TEST_F(TweenTest, ATimelineEndsExactlyWithItsLastItem) {
  Tween batch = tweens.Timeline();
  batch.OnComplete(Say("E"));
  // Nested timelines of three items each, all over the place; the very last one ends at 2 seconds.
  for (int i = 0; i < 300; ++i) {
    Tween part = tweens.Timeline();
    part.Append(To(a, 1, 0.1)).Gap(0.1).Append(To(b, 1, 0.1));
    // The last part begins at 299 * 1.7 / 299 = 1.7 and takes 0.1 + 0.1 + 0.1, which makes 2
    // seconds.
    batch.Insert(i * 1.7 / 299, part);
  }
  EXPECT_NEAR(batch.Duration(), 2, 1e-9);
  // These 99 frames reach 1.98 seconds, so an end here would be early. The hundredth, below, must
  // bring it.
  for (int frame = 1; frame < 100; ++frame) {
    world.Step(0.02);
    ASSERT_EQ(said, "") << "ended in frame " << frame;
  }
  world.Step(0.02);
  EXPECT_EQ(Said(), "E");
  EXPECT_EQ(tweens.Count(), 0u);
}

TEST_F(TweenTest, AnEmptyTimelineEndsInTheNextPhase) {
  const Tween batch = tweens.Timeline().OnComplete(Say("E"));
  EXPECT_EQ(Said(), "");
  EXPECT_TRUE(batch.IsPlaying());
  world.Step(0.001);
  EXPECT_EQ(Said(), "E");
}

// One frame of 0.09 covers everything: 1 at 0.01, a at 0.03, the empty timeline's n and N at 0.04,
// 2 and 3 at 0.05 in the order of insertion. At 0.07 the ending A precedes the beginning 5, then B
// and E follow at 0.08.
TEST_F(TweenTest, ItemsBeginAndEndInTheOrderOfTimeHoweverLongTheFrame) {
  Tween batch = tweens.Timeline();
  batch.OnComplete(Say("E"));
  batch.Insert(0.03, To(a, 1, 0.04).OnStart(Say("a")).OnComplete(Say("A")));
  batch.Insert(0.05, Say("2"));
  batch.Insert(0.05, Say("3"));
  batch.Insert(0.01, Say("1"));
  batch.Insert(0.07, Say("5")).Join(To(b, 1, 0.01).OnComplete(Say("B")));
  Tween empty = tweens.Timeline();
  batch.Insert(0.04, empty.OnStart(Say("n")).OnComplete(Say("N")));
  world.Step(0.09);
  EXPECT_EQ(Said(), "1anN23A5BE");
}

TEST_F(TweenTest, WhatFollowsBeginsWhereThePreviousEnded) {
  Tween line = tweens.Timeline();
  line.Append(To(a, 4, 0.02)).Append(Say("|")).Append(To(a, 6, 0.04));
  // A single frame spans both tweens. The first uses 0.02 of it, and the remaining 0.02 is half of
  // the second, from 4 to 6.
  world.Step(0.04);
  EXPECT_FLOAT_EQ(a, 5);
  EXPECT_EQ(Said(), "|");
}

TEST_F(TweenTest, ATimelineGrowsWithItsItemsWhileItRuns) {
  Tween batch = tweens.Timeline(), part = tweens.Timeline();
  batch.Insert(0.02, part).OnComplete(Say("E"));
  // The item is added from within the call that ends the part's last one. It then runs from 0.04
  // to 0.10, and both part and batch must wait for it.
  part.Append(To(a, 1, 0.02).OnComplete([=, this] { part.Append(To(b, 1, 0.06).OnComplete(Say("b"))); }));
  Run(0.04);
  EXPECT_FLOAT_EQ(a, 1);
  EXPECT_EQ(Said(), "");
  Run(0.04);
  EXPECT_EQ(Said(), "");
  Run(0.02);
  EXPECT_EQ(Said(), "bE");
  // What is added at a time that has passed begins at once.
  Tween late = tweens.Timeline();
  // The gap keeps this timeline running until 0.1, so that it still accepts an item at 0.06.
  late.Gap(0.1);
  Run(0.06);
  late.Insert(0.02, Say("x"));
  Run(0.02);
  EXPECT_EQ(Said(), "x");
}

TEST_F(TweenTest, AKilledOneNeverCompletes) {
  const Tween tween = To(a, 10, 0.1).OnComplete(Say("K"));
  Run(0.04);
  tween.Kill();
  Run(0.2);
  // Killed after 0.04 of 0.1 seconds, the value stays at 4 of 10.
  EXPECT_FLOAT_EQ(a, 4);
  EXPECT_EQ(Said(), "");
  EXPECT_FALSE(tween.IsComplete());
}

TEST_F(TweenTest, KillingCanJumpToTheEnd) {
  Tween batch = tweens.Timeline();
  batch.Insert(0.5, To(a, 10, 1).OnComplete(Say("a"))).Append(Say("1")).OnComplete(Say("E"));
  // The jump must make the calls that were still to come, in their order. The second Kill must add
  // no letters.
  batch.Kill(true);
  batch.Kill(true);
  EXPECT_FLOAT_EQ(a, 10);
  EXPECT_EQ(Said(), "a1E");
  // Also from within one of its own calls, and then only once.
  Tween inner = tweens.Timeline();
  inner.Insert(0, [=] { inner.Kill(true); }).Insert(0.5, Say("2")).OnComplete(Say("I"));
  Run(1);
  EXPECT_EQ(Said(), "2I");
}

TEST_F(TweenTest, AKilledItemDoesNotHoldItsTimelineUp) {
  Tween batch = tweens.Timeline();
  const Tween part = To(a, 1, 0.1).OnComplete(Say("p"));
  batch.Insert(0, part).OnComplete(Say("E"));
  Run(0.04);
  // The batch must say E by 0.1 seconds though its item was killed at 0.04, and the item's own p
  // must not appear.
  part.Kill();
  Run(0.06);
  EXPECT_EQ(Said(), "E");
}

TEST_F(TweenTest, RoundsAndYoyo) {
  // Two rounds are one way there and one back: at 0.16 seconds 0.6 of the way back is done, which
  // leaves 0.4. The completion comes after both.
  To(a, 1, 0.1).Yoyo(2).OnComplete(Say("y"));
  Run(0.1);
  EXPECT_NEAR(a, 1, 1e-4);
  Run(0.06);
  EXPECT_NEAR(a, 0.4, 1e-4);
  Run(0.04);
  EXPECT_FLOAT_EQ(a, 0);
  EXPECT_EQ(Said(), "y");

  // Every round of a timeline shows the same, from the same beginning.
  Tween floating = tweens.Timeline();
  b = 1;
  // A round takes 0.2 seconds. At 0.06 b is 1 + 0.6 * 2 = 2.2, at 0.16 it is 3 + 0.6 * 2 = 4.2.
  // Later rounds must use the start values 1 and 3 again, not the 5 that the round before left.
  floating.Append(To(b, 3, 0.1)).Append(To(b, 5, 0.1)).Append(Say("r")).Repeat(-1);
  for (int round = 0; round < 3; ++round) {
    Run(0.06);
    EXPECT_NEAR(b, 2.2, 1e-4);
    Run(0.1);
    EXPECT_NEAR(b, 4.2, 1e-4);
    Run(0.04);
  }
  // One frame beyond the 0.6 seconds of three rounds, and well before a fourth r at 0.8.
  Run(0.02);
  EXPECT_EQ(Said(), "rrr");
  EXPECT_TRUE(floating.IsPlaying());
}

TEST_F(TweenTest, DelaysPausesAndRealTime) {
  const Tween paused = To(a, 1, 0.04);
  paused.Pause();
  EXPECT_FALSE(paused.IsPlaying());
  // At half speed 0.04 seconds of frames are 0.02 of game time, so the unscaled call comes after
  // two frames and the other after four.
  world.clock.scale = 0.5;
  tweens.Call(0.04, Say("g"));
  tweens.Call(0.04, Say("r")).Unscaled();
  Run(0.04);
  EXPECT_EQ(Said(), "r");
  Run(0.04);
  EXPECT_EQ(Said(), "g");
  EXPECT_FLOAT_EQ(a, 0);
  world.clock.scale = 1;
  paused.Play();
  // Of the 0.04 seconds that follow, the delay takes 0.02, which leaves b halfway.
  To(b, 1, 0.04).After(0.02).OnStart(Say("b"));
  Run(0.04);
  EXPECT_FLOAT_EQ(a, 1);
  EXPECT_FLOAT_EQ(b, 0.5);
}

TEST_F(TweenTest, EndsQuietlyWithItsTarget) {
  Object& object = world.Create("a");
  Object& other = world.Create("b");
  Tween batch = tweens.Timeline();
  // The object goes at 0.04, before the move ends and before the call at 0.06: neither m nor c may
  // be said, yet the batch still completes.
  batch.Insert(0, tween::Move(object, {1, 0}, 0.1).OnComplete(Say("m"))).OnComplete(Say("E"));
  const Tween killed = tween::Scale(other, 2, 0.1).OnComplete(Say("k"));
  tweens.Call(0.06, Say("c")).LivesWith(object);
  Run(0.04);
  world.DestroyNow(object);
  tweens.Kill(other);
  EXPECT_FALSE(killed.IsActive());
  Run(0.1);
  EXPECT_EQ(Said(), "E");
}

TEST_F(TweenTest, RoutinesCanWaitForThem) {
  world.routines.Run([this]() -> Routine {
    co_await Done(To(a, 1, 0.04));
    said += 'r';
  });
  Run(0.02);
  EXPECT_EQ(Said(), "");
  Run(0.02);
  EXPECT_EQ(Said(), "r");  // in the very frame in which it ended
}

TEST_F(TweenTest, AFailingCallEndsNothing) {
  // The errors below are expected and would clutter the output. The last line turns printing on
  // again for the tests that follow.
  log::SetPrinting(false);
  Tween batch = tweens.Timeline();
  const auto fail = [] { throw std::runtime_error("expected by the test"); };
  batch.Append(fail).Append(Say("1")).OnComplete(Say("E"));
  // Here the failure comes from applying the change, not from preparing it, whereas the first item
  // fails in a plain call.
  batch.Join(tweens.Make(0.01, nullptr, [=]() -> Tweens::Change { return [=](float) { fail(); }; }));
  Run(0.02);
  EXPECT_EQ(Said(), "1E");
  log::SetPrinting(true);
}

TEST_F(TweenTest, ComponentsChangeByTheirFields) {
  struct Lamp : Component {
    Color color;
    float glow = 0;
  };
  struct Lantern : Lamp {};
  Lantern& lantern = world.Create("a").Add<Lantern>();
  // The base declares glow, so &Lantern::glow has the type float Lamp::*, which Field must accept
  // together with a Lantern. Without With() the easing is ahead of time: three quarters of 4 at
  // half the time.
  tween::Field(lantern, &Lantern::glow, 4, 0.1);
  tween::Fade(lantern, 0, 0.1).With(Ease::Linear);
  world.Step(0.05);
  EXPECT_FLOAT_EQ(lantern.glow, 3);
  EXPECT_FLOAT_EQ(lantern.color.a, 0.5f);
}

TEST_F(TweenTest, ObjectsMoveTurnAndScale) {
  Object& object = world.Create("a");
  object.SetLocalEuler({0, 0, 350});
  tween::MoveX(object, 2, 0.1);
  tween::MoveY(object, 4, 0.1).With(Ease::Linear);
  tween::Scale(object, 3, 0.1).With(Curve::Linear());
  // From 350 to 10 degrees the short way is 20 degrees through 0, which is where it stands
  // halfway.
  tween::Rotate(object, {0, 0, 10}, 0.1).With(Ease::Linear);
  world.Step(0.05);
  EXPECT_FLOAT_EQ(object.Position().x, 1.5f);  // fast first
  EXPECT_FLOAT_EQ(object.Position().y, 2);
  EXPECT_FLOAT_EQ(object.LocalScale().z, 2);
  EXPECT_NEAR(object.LocalRotation().Euler().z, 0, 1e-3);
  world.Step(0.05);
  EXPECT_NEAR(object.LocalRotation().Euler().z, 10, 1e-3);
  // This one takes the numbers literally: from 10 to -350 is a whole turn back, and half of it
  // gives -170, the same as 190.
  tween::RotateFully(object, {0, 0, -350}, 0.1).With(Ease::Linear);
  world.Step(0.05);
  EXPECT_NEAR(object.LocalRotation().Euler().z, 190, 1e-3);
}

TEST_F(TweenTest, PathsAreEvenlyFastAndPassEveryPoint) {
  Object& object = world.Create("a");
  const std::vector<Vec3> points{{0, 0}, {1, -1}, {8, 0}};
  // A speed of 10 units a second means 0.2 units a frame. The straight lines between the points
  // measure about 8.49, so the time cannot be below 0.84.
  const double seconds = tween::PathLength(points) / 10;
  EXPECT_GT(seconds, 0.84);
  tween::Path(object, points, seconds).With(Ease::Linear);
  Vec3 last = points[0];
  float nearest = 9;
  for (double time = 0.02; time < seconds; time += 0.02) {
    world.Step(0.02);
    EXPECT_NEAR((object.Position() - last).Length(), 0.2, 0.01);
    last = object.Position();
    nearest = std::min(nearest, (last - points[1]).Length());
  }
  world.Step(0.02);
  // With steps of 0.2 along the path some frame comes within about 0.1 of the middle point.
  EXPECT_LT(nearest, 0.11);
  EXPECT_EQ(object.Position(), points[2]);
}

TEST_F(TweenTest, ShakingEndsWhereItBegan) {
  Object& object = world.Create("a");
  tween::ShakeScale(object, {.seconds = 0.4, .strength = {0.5f, 0.5f, 0.5f}, .vibrato = 20});
  float farthest = 0;
  // Nineteen frames stay within the 0.4 seconds; the twentieth ends the shake and must restore the
  // scale exactly. The full strength has a length of about 0.87, hence the bound of 0.9.
  for (int i = 0; i < 19; ++i) {
    world.Step(0.02);
    farthest = std::max(farthest, (object.LocalScale() - Vec3(1, 1, 1)).Length());
  }
  EXPECT_GT(farthest, 0.2);
  EXPECT_LT(farthest, 0.9);
  world.Step(0.02);
  EXPECT_EQ(object.LocalScale(), Vec3(1, 1, 1));
}

TEST(Curve, ReadsKeysAndNeverPassesBeyondThem) {
  Curve curve;
  FieldReader reader;
  // The word in a key shapes the stretch after it: linear from 4 to 0 gives 3 at 2.25, and the
  // step holds 0 until the key at 4.
  FieldTypeOf<Curve>().read(&curve, Json::Parse(R"([[0, 0], [1, 4], [2, 4, "Linear"], [3, 0, "Step"], [4, 9]])"),
                            reader);
  for (float t = -1; t < 5; t += 0.05f) {
    EXPECT_GE(curve.At(t), 0);
    EXPECT_LE(curve.At(t), 9);
  }
  EXPECT_FLOAT_EQ(curve.At(0.5f), 2);
  EXPECT_FLOAT_EQ(curve.At(1.5f), 4);
  EXPECT_FLOAT_EQ(curve.At(2.25f), 3);
  EXPECT_FLOAT_EQ(curve.At(3.9f), 0);
  EXPECT_FLOAT_EQ(curve.At(4), 9);
  // The keys span 4 seconds, so 4.5 reads as 0.5 and -1 as 3.
  curve.repeats = true;
  EXPECT_FLOAT_EQ(curve.At(4.5f), 2);
  EXPECT_FLOAT_EQ(curve.At(-1), 0);
  // Keys whose times run backwards are refused.
  EXPECT_THROW(FieldTypeOf<Curve>().read(&curve, Json::Parse("[[1, 0], [0, 1]]"), reader), JsonError);
}

}  // namespace
}  // namespace lumora
