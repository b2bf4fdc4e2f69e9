#include <gtest/gtest.h>

#include "framework/contracts/views.h"
#include "framework/testing.h"

namespace lumora {

ModuleLibrary FrameRateModule();

namespace {

TEST(FrameRate, CountsFramesAndTheLongestBetweenTwoMoments) {
  TestProject game({FrameRateModule()});
  const auto counter = game.project.Get<IFPSCounter>();
  const auto stop = [&] {
    const IFPSCounter::Frames frames = counter->StopFPSCounter();
    return std::pair(frames.Average, frames.Minimum);
  };
  const std::pair nothing(-1.0, -1.0);
  EXPECT_EQ(stop(), nothing);

  game.Steps(1, 0.1);
  counter->StartFPSCounter();
  EXPECT_EQ(stop(), nothing);

  counter->StartFPSCounter();
  game.Steps(10, 0.02);
  game.Steps(1, 0.08);
  const auto [average, minimum] = stop();
  EXPECT_NEAR(average, 11 / 0.28, 0.01);
  EXPECT_NEAR(minimum, 12.5, 0.01);
  EXPECT_EQ(stop(), nothing);
}

}  // namespace
}  // namespace lumora
