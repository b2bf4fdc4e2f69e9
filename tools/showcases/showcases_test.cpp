#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "tools/showcases/showcase.h"

namespace lumora {
namespace {

using ::testing::IsEmpty;

struct EveryShowcase : ::testing::TestWithParam<std::string> {
  const Showcase& showcase = FindShowcase(GetParam());
  log::Errors errors;
};

// The scene goes with all its services, and the world runs on.
TEST_P(EveryShowcase, CanBeLeftAtAnyMoment) {
  struct Leaving {};
  const auto world = TestBoard::WorldWithContent();
  for (int frames = 10;; frames += frames * 2 / 3) {
    Show show(showcase, TestBoard::GameAnimations, world);
    try {
      show.Play([left = frames]() mutable {
        if (--left == 0) throw Leaving();
      });
      break;
    } catch (const Leaving&) {
      show.board.Leave();
    }
    for (int i = 0; i < 100; ++i) show.board.Step(0.05);
    ASSERT_THAT(errors, IsEmpty()) << "left after " << frames << " frames";
    ASSERT_THAT(show.board.world.All<Component>(), IsEmpty()) << "left after " << frames << " frames";
  }
}

TEST(TappedBarrels, TheirFruitIsSeenToGo) {
  Show show(FindShowcase("tapped_barrels"));
  show.Play();
  show.Wait(3);
  EXPECT_EQ(show.board.Field().FieldLayer().All<ChipViewContainer>(Include::Inactive).size(), 10u);
}

INSTANTIATE_TEST_SUITE_P(All, EveryShowcase, ::testing::ValuesIn(ShowcaseNames()),
                         [](const auto& name) { return name.param; });

}  // namespace
}  // namespace lumora
