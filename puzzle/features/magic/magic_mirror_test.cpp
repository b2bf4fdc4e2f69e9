/*
 * Plays small boards to check how mirrors lose strength, break and wake in order. PutMirror lays a
 * mirror together with the components that hold its piece until it breaks; a test then matches or
 * hits cells and reads what was shown. Shown holds the results of the last step only, so an empty
 * list means that this step showed none.
 */
#include "puzzle/features/magic/magic_mirror.h"

#include <gmock/gmock.h>

#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

MagicMirrorComponent& PutMirror(ObstacleGame& game, int x, int y, int strength, int order,
                                ChipMatching target = ChipMatching::None) {
  return game.Put<MagicMirrorComponent, ImmovableChipComponent, DestructibleChipComponent,
                  DestructChipFinalizerComponent, DestructibleChipComponentLocker>(x, y, strength, order, target);
}

TEST(MagicMirror, LosesStrengthToItsColourAndBreaks) {
  auto mirrors = std::make_shared<MagicMirrorCollectedTarget>(1);
  ObstacleGame game({"GRG",  //
                     "RBR"},
                    {.targets = {mirrors}});
  auto& mirror = PutMirror(game, 1, 0, 2, 1, ChipMatching::Red);
  game.Start();
  EXPECT_THAT(game.Shown("MagicMirrorActivateViewResult").at(0).text, HasSubstr("(x:1, y:0) 2"));
  // The green pieces at (0, 1) and (2, 1) leave the strength at 2; the red one right above the
  // mirror takes it to 1.
  game.Match({{0, 1}});
  game.Match({{2, 1}});
  EXPECT_EQ(mirror.Strength, 2);
  game.Match({{1, 1}});
  EXPECT_EQ(mirror.Strength, 1);
  EXPECT_EQ(game.Shown("MagicMirrorChangeTargetViewResult").size(), 1u);
  game.Hit(1, 0);
  EXPECT_THAT(game.Shown("MagicMirrorChangeTargetViewResult"), IsEmpty());
  EXPECT_EQ(game.Shown("MagicMirrorDestroyedViewResult").size(), 1u);
  EXPECT_EQ(mirrors->CurrentAmount(), 1);
  EXPECT_FALSE(game.Slot(1, 0).Chip());
}

// Level documents may put components together as they like.
TEST(MagicMirror, SharesItsPieceWithAnother) {
  ObstacleGame game({"RG"});
  PutMirror(game, 0, 0, 1, 2);
  // The board search lists only the first mirror of a piece, so this one is not in the shared
  // list. Both have order 2 and wake, and a single hit takes each from 1 to 0.
  game.Chip(0, 0).AddComponent<MagicMirrorComponent>(1, 2);
  game.Hit(0, 0);
  EXPECT_FALSE(game.Slot(0, 0).Chip());
}

TEST(MagicMirror, PassesOverOneThatWasDestroyedInItsSleep) {
  ObstacleGame game({"RGRG"});
  PutMirror(game, 0, 0, 1, 1);
  game.Chip(1, 0).AddComponent<MagicMirrorComponent>(1, 2);  // nothing locks its piece
  PutMirror(game, 2, 0, 1, 3);
  game.Happen([](Match3GameBoard& board, GameBoardResults& results) {  // as a rocket passes
    // Order 2 goes first, asleep and unbroken, and must drop out of the list. When order 1 breaks
    // 50 later, order 3 is then the next.
    results.AddEvent<ChipDestroyAttempt>(board(1, 0), 0);
    results.AddEvent<ChipDestroyAttempt>(board(0, 0), 50);
  });
  ASSERT_EQ(game.Shown("MagicMirrorActivateViewResult").size(), 1u);
  EXPECT_THAT(game.Shown("MagicMirrorActivateViewResult")[0].text, HasSubstr("(x:2, y:0)"));
}

TEST(MagicMirror, WakesTheNextOrderWhenTheLastOfItsOrderBreaks) {
  ObstacleGame game({"GRGRG"});
  PutMirror(game, 0, 0, 1, 1);
  PutMirror(game, 2, 0, 1, 1);
  PutMirror(game, 4, 0, 1, 3);
  game.Start();
  EXPECT_EQ(game.Shown("MagicMirrorActivateViewResult").size(), 2u);
  game.Hit(4, 0);  // asleep
  EXPECT_TRUE(game.Slot(4, 0).Chip());
  game.Hit(0, 0);
  EXPECT_THAT(game.Shown("TransferMagicMirrorEnergyBoltViewResult"), IsEmpty());
  // The last of order 1: no mirror has order 2, so the bolt goes to order 3, which wakes after the
  // bolt's 1200.
  game.Hit(2, 0);
  EXPECT_EQ(game.Shown("TransferMagicMirrorEnergyBoltViewResult").size(), 1u);
  EXPECT_EQ(game.Shown("MagicMirrorActivateViewResult").at(0).start, 1200);
}

TEST(MagicMirror, PicksOnlyColoursThatWereSeen) {
  for (int seed = 1; seed < 20; ++seed) {
    ObstacleGame game({"RG",  //
                       "RR"},
                      {.seed = seed});
    // The mirror takes the place of the only green piece, so red is the one colour left to be
    // seen.
    PutMirror(game, 1, 1, 5, 0);
    game.Start();
    EXPECT_THAT(game.Shown("MagicMirrorActivateViewResult").at(0).text,
                HasSubstr("5 " + std::to_string(int(ChipMatching::Red)) + " "));
  }
}

}  // namespace
}  // namespace lumora::puzzle
