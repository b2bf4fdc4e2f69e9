#include "puzzle/pieces/animation_factory.h"

#include <gmock/gmock.h>

#include <set>

#include "base/log_recorder.h"
#include "puzzle/level/document.h"
#include "puzzle/pieces/test_stage.h"
#include "puzzle/play/game.h"
#include "puzzle/view/board/chip_view_container.h"

namespace lumora {
namespace {

TEST(AnimationFactory, ABoardThatIsGivenNoneMakesItsOwn) {
  for (const bool hasContainer : {true, false}) {
    const log::Recorder log;
    const auto level = puzzle::GenerateTestLevel("TopLineGenericLevel_8x8", 7);
    level->UseCustomSeed = true;
    level->CustomSeed = 7;
    puzzle::Game reference(puzzle::CopyLevel(*level), 7);
    TestBoard board(level);
    board.world.Use<Assets>().classes.Add<AnimationFactory>();
    board.container->Unbind<IAnimationFactory>();
    board.controller->SetFieldMediator(hasContainer ? board.container->Make<Match3FieldMediator>() : nullptr);
    board.controller->StartController();
    ASSERT_TRUE(board.Rest());
    const auto shown = [&] {
      std::set<int> ids;
      for (const auto* view : board.Field().FieldLayer().All<ChipViewContainer>()) ids.insert(view->ChipId);
      return ids;
    };
    const std::set<int> before = shown();
    for (int taps = 0; taps < 5; ++taps) {  // some pieces gather into a bonus, others burst
      const Vec2Int cell = puzzle::GreedyPlayer(reference);
      reference.Tap(cell);
      board.Tap(cell);
      ASSERT_TRUE(board.Rest());
    }
    for (int i = 0; i < 120; ++i) board.Step();

    EXPECT_THAT(log.Text(), ::testing::HasSubstr("Use injections"));
    std::set<int> pieces;
    for (const puzzle::Match3Slot* slot : board.Board().AllSlots())
      if (slot->Chip()) pieces.insert(slot->Chip()->ChipId);
    ASSERT_NE(pieces, before);
    EXPECT_EQ(shown(), pieces) << (hasContainer ? "with" : "without") << " a container";
  }
}

}  // namespace
}  // namespace lumora
