#include <gmock/gmock.h>

#include "puzzle/features/bonuses/bonus_pieces.h"
#include "puzzle/level/built_in_levels.h"
#include "puzzle/play/game.h"
#include "tests/board/board_faults.h"

namespace lumora {
namespace {

TEST(GroupSizes, AChangeReachesTheRulesAndWhatTheBoardPromises) {
  const auto sizes = std::make_shared<puzzle::ZudaDerConstants>();
  TestBoard board = TestBoard::WithContent(puzzle::GenerateTestLevel("PlainLevel_5x5", 7), [&](Container& scene) {
    TestBoard::GameAnimations(scene);
    scene.Bind<puzzle::ZudaDerConstants>().Instance(sizes);
  });
  BoardFaults faults(board);
  ASSERT_TRUE(board.Rest());

  sizes->RocketChipRequirement = 2;
  const std::vector<puzzle::Move> moves = puzzle::Moves(board.Board());
  const auto pair = std::ranges::find(moves, 2, &puzzle::Move::size);
  ASSERT_NE(pair, moves.end());
  board.Tap(pair->cell);
  ASSERT_TRUE(board.Rest());
  const auto isRocket = [](const puzzle::Match3Slot* slot) {
    return slot->Chip() && slot->Chip()->GetComponent<puzzle::RocketBonusComponent>();
  };
  EXPECT_EQ(std::ranges::count_if(board.Board().AllSlots(), isRocket), 1);
  EXPECT_THAT(faults.AtRest(), testing::IsEmpty()) << "each group of two promises a rocket";
}

}  // namespace
}  // namespace lumora
