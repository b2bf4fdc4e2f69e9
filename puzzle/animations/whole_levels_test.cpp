// Whole levels through the views and animations of the game.
#include <gmock/gmock.h>

#include "base/log.h"
#include "framework/contracts/signals.h"
#include "puzzle/animations/animation_factory.h"
#include "puzzle/level/document.h"
#include "puzzle/level/test_levels.h"
#include "puzzle/play/game.h"
#include "puzzle/view/testing.h"

namespace lumora {
namespace {

struct EveryLevel : ::testing::TestWithParam<puzzle::TestLevel> {};

TEST_P(EveryLevel, ComesToRestAfterEveryTap) {
  constexpr int Seed = 7;
  auto level = GetParam().make(Seed);
  level->UseCustomSeed = true;
  level->CustomSeed = Seed;
  puzzle::Game game(puzzle::CopyLevel(*level), Seed);  // the same without a screen
  TestBoard board = TestBoard::WithContent(std::move(level), [](Container& scene) {
    scene.Bind<IAnimationFactory>().To<AnimationFactory>().Single();
    DeclareContractSignals(*scene.Get<SignalBus>());
  });
  ASSERT_TRUE(board.Rest());
  while (!game.IsOver()) {
    const Vec2Int cell = puzzle::GreedyPlayer(game);
    if (cell.X < 0) break;
    game.Tap(cell);
    board.Tap(cell);
    ASSERT_TRUE(board.Rest()) << "after " << game.Taps() << " taps";
    ASSERT_EQ(board.controller->GetCore().Fingerprint(), game.Core().Fingerprint());
  }
}

INSTANTIATE_TEST_SUITE_P(Animations, EveryLevel,
                         ::testing::ValuesIn(puzzle::TestLevels().begin(), puzzle::TestLevels().end()),
                         [](const auto& level) { return std::string(level.param.name); });

}  // namespace
}  // namespace lumora
