#include "engine/time/frame_pace.h"

#include <gtest/gtest.h>

#include "engine/draw/draw.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

TEST(FrameBeat, EachFrameShowsForWholePicturesOfTheScreen) {
  const std::pair<int, double> framesOf[] = {{0, 60},  {1, 60},   {50, 50},  {59, 60},  {60, 60},  {75, 76},
                                             {90, 90}, {119, 60}, {120, 60}, {144, 72}, {165, 83}, {240, 60}};
  for (const auto& [screenRate, frames] : framesOf) {
    FrameBeat beat;
    beat.screenRate = screenRate;
    EXPECT_DOUBLE_EQ(1 / beat.BetweenFrames(), frames) << screenRate;
  }
}

TEST(FrameBeat, OnlyALongFrameShiftsThoseAfterIt) {
  constexpr double Between = 0.010;
  struct {
    const char* what;
    double late, lasting;  // how late the second frame begins, and how long it takes
    double shown[4];       // the moments that the frames show
  } const cases[] = {
      {"all in time", 0, 0.003, {0, 0.010, 0.020, 0.030}},
      {"begins late", 0.004, 0.003, {0, 0.010, 0.020, 0.030}},
      {"takes too long", 0, 0.055, {0, 0.010, 0.065, 0.075}},
      {"waits a little for the screen", 0, 0.011, {0, 0.010, 0.021, 0.031}},
      {"begins after the machine has slept", 9000, 0.003, {0, 9000.010, 9000.020, 9000.030}},
  };
  for (const auto& [what, late, lasting, shown] : cases) {
    FrameBeat beat;
    constexpr double Start = 500;
    double now = Start;
    for (int i = 0; i < 4; ++i) {
      if (i == 1) now += late;
      EXPECT_NEAR(beat.Begin(now) - Start, shown[i], 1e-6) << what << ", frame " << i;
      now += i == 1 ? lasting : 0.003;
      now = std::max(now, beat.End(now, Between));
    }
  }
}

TEST(FramePace, TakesFramesAsTheyComeInAHurryAndDrawsSixtyASecond) {
  struct Screen : IDisplay {
    void Draw(const View&, const DrawList&, const Properties&) override {}
    void Present() override { ++pictures; }
    int pictures = 0;
  };
  World world;
  auto& drawing = world.Use<Drawing>();
  const auto screen = std::make_shared<Screen>();
  drawing.display = screen;
  FramePace& pace = world.Use<FramePace>();
  const auto play = [&](int frames) {
    const double start = world.clock.real;
    screen->pictures = 0;
    for (int i = 0; i < frames; ++i) {
      drawing.Redraw();
      pace.Step();
    }
    return world.clock.real - start;
  };
  constexpr int Frames = 30;
  pace.Step();

  EXPECT_GE(play(Frames), Frames * FramePace::FrameTime * 0.99);
  EXPECT_EQ(screen->pictures, Frames);

  auto hurry = pace.Hurry();
  const double passed = play(Frames);
  EXPECT_LT(passed, Frames * FramePace::FrameTime);
  EXPECT_LE(screen->pictures, passed / FramePace::FrameTime + 1);

  hurry = nullptr;
  pace.Step();
  play(5);
  EXPECT_EQ(screen->pictures, 5);
}

}  // namespace
}  // namespace lumora
