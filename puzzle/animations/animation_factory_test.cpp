#include "puzzle/animations/animation_factory.h"

#include <gmock/gmock.h>

#include "base/log_recorder.h"
#include "puzzle/animations/testing.h"
#include "puzzle/level/document.h"
#include "puzzle/play/game.h"
#include "puzzle/view/chip_view_container.h"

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
    board.Tap(puzzle::GreedyPlayer(reference));
    ASSERT_TRUE(board.controller->CoreIsBusy());
    ASSERT_TRUE(board.Rest());
    for (int i = 0; i < 120; ++i) board.Step();

    EXPECT_THAT(log.Text(), ::testing::HasSubstr("Use injections"));
    std::vector<int> pieces, shown;
    for (const puzzle::Match3Slot* slot : board.Board().AllSlots())
      if (slot->Chip()) pieces.push_back(slot->Chip()->ChipId);
    for (const auto* view : board.Field().FieldLayer().All<ChipViewContainer>()) shown.push_back(view->ChipId);
    std::ranges::sort(pieces);
    std::ranges::sort(shown);
    EXPECT_EQ(shown, pieces) << (hasContainer ? "with" : "without") << " a container";
  }
}

}  // namespace
}  // namespace lumora
