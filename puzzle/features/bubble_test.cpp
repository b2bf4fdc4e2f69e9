#include "puzzle/features/bubble.h"

#include <gmock/gmock.h>

#include "puzzle/features/quest_targets.h"
#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

TEST(Bubble, PopsWithTheFirstColouredPieceOnItsCell) {
  auto bubbles = std::make_shared<BubbleCollectedTarget>(2);
  BonusGame game({"R",  //
                  "G",  //
                  "B",  //
                  "Y"},
                 {.targets = {bubbles}});
  game.Slot(0, 0).AddComponent<BubbleComponent>();
  game.Put<BombBonusComponent>(0, 0, 0);
  game.Tap(0, 0);
  EXPECT_TRUE(game.Slot(0, 0).HasComponent<BubbleComponent>());  // a bonus leaves it

  DestroyChipAction hit({0, 0});
  game.Do(hit);
  EXPECT_FALSE(game.Slot(0, 0).HasComponent<BubbleComponent>());
  ASSERT_EQ(game.Shown("RemoveBubbleViewResult").size(), 1u);
  EXPECT_THAT(game.Shown("RemoveBubbleViewResult")[0].text, testing::HasSubstr("(x:0, y:0) 1 "));
  game.Do(hit);
  EXPECT_EQ(bubbles->CurrentAmount(), 1);
}

}  // namespace
}  // namespace lumora::puzzle
