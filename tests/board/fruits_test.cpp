/*
 * Lets the star enchant a board of two fruits and checks that each piece then has an active
 * enchanted view.
 */
#include <gtest/gtest.h>

#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/level/sources/level_source.h"
#include "puzzle/pieces/plain/enchanted.h"
#include "puzzle/pieces/testing.h"

namespace lumora {
namespace {

TEST(Fruits, AreStillSeenWhenTheStarHasEnchantedThem) {
  const auto level = puzzle::ReadAnyLevel(Json::Parse(R"({
    "name": "Fruits", "moves": 9, "goals": {"Fruit": 9}, "colours": ["Red"], "legend": {"f": "ChipFruit"},
    "board": ["ff"]})"));
  TestBoard board = TestBoard::WithContent(level, TestBoard::GameAnimations);
  ASSERT_TRUE(board.Rest());
  board.controller->ApplyAction(std::make_shared<puzzle::SuperGlintStarActivateAction>());
  ASSERT_TRUE(board.Rest());
  for (const int x : {0, 1}) {
    // GetView may find nothing, so the expectation asks for the view before it asks whether its
    // object is active.
    const auto* shining = board.Field().GetSlotViewByCoord(x, 0)->Chip->ViewCache.GetView<EnchancedPieceView>();
    EXPECT_TRUE(shining && shining->Owner().IsActive());
  }
}

}  // namespace
}  // namespace lumora
