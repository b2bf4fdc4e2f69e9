#include "engine/time/frame_pace.h"

#include <gtest/gtest.h>

#include "engine/draw/draw.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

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
