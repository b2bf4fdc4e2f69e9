/*
 * These tests report events to Input in bursts and check how they spread over frames. Frame steps
 * the world once and puts touches and primary button into one line of text, so each case reads as
 * a sequence of frames. TouchHistory is checked on the same world.
 */
#include "engine/device/input.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/device/touch_history.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

class InputTest : public testing::Test {
 protected:
  // What one frame shows, such as "Began 10,20 down".
  std::string Frame() {
    world.Step(0.02);
    std::string text;
    for (const Touch& touch : input.Touches()) {
      const char* names[] = {"Began", "Moved", "Still", "Ended", "Cancelled"};
      text += std::string(names[static_cast<int>(touch.phase)]) + ' ' + std::to_string(int(touch.position.x)) + ' ';
    }
    // The first that holds wins: a button that went down in this frame is also held, but reads as
    // "down".
    text += input.WentDown() ? "down" : input.WentUp() ? "up" : input.IsDown() ? "held" : "free";
    return text;
  }

  World world;
  Input& input = world.Use<Input>();
};

TEST_F(InputTest, AQuickTapStillShowsAsTwoFrames) {
  input.MovePointer({10, 20});
  input.Press();
  input.Release();
  // The second press waits behind the release, so it shows in the third frame.
  input.Press();
  EXPECT_EQ(Frame(), "Began 10 down");
  EXPECT_EQ(Frame(), "Ended 10 up");
  EXPECT_EQ(Frame(), "Began 10 down");
  EXPECT_EQ(Frame(), "Still 10 held");
  EXPECT_EQ(input.Position(), Vec2(10, 20));
}

TEST_F(InputTest, TheLastFingerIsThePointer) {
  input.TouchDown(7, {1, 0});
  input.TouchDown(8, {100, 0});
  EXPECT_EQ(Frame(), "Began 1 down");
  // The second finger presses anew although the first still holds the button.
  EXPECT_EQ(Frame(), "Still 1 Began 100 down");
  input.TouchMove(7, {2, 0});
  input.TouchMove(7, {5, 0});
  input.TouchUp(8, {90, 0});
  EXPECT_EQ(Frame(), "Moved 5 Ended 90 up");
  // From 1 to 2 and on to 5 in one frame: 1 + 3 = 4.
  EXPECT_EQ(input.Touches()[0].moved, Vec2(4, 0));
  EXPECT_EQ(input.Position(), Vec2(90, 0));
  input.TouchDown(8, {80, 0});
  EXPECT_EQ(Frame(), "Still 5 Began 80 down");
  input.TouchCancel(7);
  // Finger 8 is the pointer, so cancelling finger 7 does not release the button.
  EXPECT_EQ(Frame(), "Cancelled 5 Still 80 held");
}

TEST_F(InputTest, TheMouseDragsOnBesideAFinger) {
  input.MovePointer({10, 0});
  input.Press();
  Frame();
  input.TouchDown(7, {100, 0});
  input.TouchUp(7, {100, 0});
  EXPECT_EQ(Frame(), "Still 10 Began 100 down");
  EXPECT_EQ(Frame(), "Still 10 Ended 100 up");
  input.MovePointer({30, 0});
  // Finger 7 became the pointer and released the shared button as it lifted. The mouse's touch
  // goes on without it, so it moves and ends while the button reads "free".
  EXPECT_EQ(Frame(), "Moved 30 free");
  input.Release();
  EXPECT_EQ(Frame(), "Ended 30 free");
}

TEST_F(InputTest, AFingerThatRestsTouchesNothing) {
  const TouchHistory& history = world.Use<TouchHistory>();
  input.TouchDown(7, {1, 0});
  Frame();
  EXPECT_EQ(history.SecondsWithoutTouch(), 0);
  for (int frames = 0; frames < 10; ++frames) Frame();
  // Ten frames of 0.02 seconds without a move.
  EXPECT_NEAR(history.SecondsWithoutTouch(), 0.2, 1e-6);
  input.TouchMove(7, {2, 0});
  Frame();
  EXPECT_EQ(history.SecondsWithoutTouch(), 0);
}

TEST_F(InputTest, WhatThumbsDoFarAheadOfTheFramesIsNobodys) {
  // All twenty taps are reported before the first frame, so they are equally old.
  for (int taps = 0; taps < 20; ++taps) {
    input.TouchDown(taps % 2, {100, 0});
    input.TouchUp(taps % 2, {100, 0});
  }
  int shown = 0;
  for (int frames = 0; frames < 60; ++frames) {
    world.Step(0.08);
    shown += input.WentDown();
  }
  // A tap takes two frames of 0.08 seconds, so presses show after 0.08, 0.24 and 0.40 seconds. The
  // fourth would come at 0.56, beyond the half second, and it is dropped with the rest.
  EXPECT_EQ(shown, 3) << "those of half a second";
  input.TouchDown(0, {5, 0});
  EXPECT_EQ(Frame(), "Began 5 down");
}

TEST_F(InputTest, KeysAndTextKeepTheirOrder) {
  input.Type("a");
  input.Type("b");
  // The key waits because text already shows in the first frame, and "c" waits in turn for the
  // key.
  input.PressKey(Key::Backspace);
  input.Type("c");
  Frame();
  EXPECT_EQ(input.Typed(), "ab");
  EXPECT_FALSE(input.WentDown(Key::Backspace));
  Frame();
  EXPECT_TRUE(input.WentDown(Key::Backspace));
  EXPECT_EQ(input.Typed(), "");
  Frame();
  EXPECT_EQ(input.Typed(), "c");
}

}  // namespace
}  // namespace lumora
