/*
 * Applies the pre-game boosters to tiny boards and checks the pieces, the move counter and the
 * times of what the view is shown. No move is played: Do runs an action directly. Rows are written
 * from the top down, so the last string of a board is y = 0.
 */
#include "puzzle/features/boosters/pre_game_boosters.h"

#include <gmock/gmock.h>

#include "puzzle/core/board/immovable.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

// Refuses whatever is done to it, except a tap.
class Stubborn : public SlotComponent {
 public:
  static void Describe(ComponentClass& is) { is.Named("Test.Stubborn"); }
  bool CanApplyAction(const IAction* action) const override { return dynamic_cast<const ChipClickAction*>(action); }
};

TEST(PreGameBoosters, AddThreeMoves) {
  BonusGame game({"#RR",  //
                  "#GB"},
                 {.moves = 10});
  PreGamePlus3MovesActivateAction plus3;
  game.Do(plus3);
  EXPECT_EQ(game.MovesLeft(), 13);
  EXPECT_EQ(game.Times("MovesAmountResult"), std::vector{1100});
}

// One refusing cell is enough to hold back a booster. The bonus pieces are not in the list because
// their action does not ask the cells.
TEST(PreGameBoosters, WaitForABoardThatLetsThemThrough) {
  BonusGame game({"RRG"});
  game.Slot(2, 0).AddComponent<Stubborn>();
  PreGamePlus3MovesActivateAction plus3;
  PreGameWandActivateAction wand;
  PreGameArrowVolleyActivateAction volley;
  for (IAction* booster : std::initializer_list<IAction*>{&plus3, &wand, &volley}) {
    game.Do(*booster);
    EXPECT_TRUE(game.results.empty());
  }
  EXPECT_EQ(game.MovesLeft(), 20);
}

TEST(PreGameBoosters, TurnColouredPiecesIntoBonuses) {
  BonusGame game({"RR",  //
                  "GG"});
  auto all = std::make_shared<CombinedAction>();
  all->AddAction(std::make_shared<PreGameReplacePieceWithBomb>(1));
  all->AddAction(std::make_shared<PreGameReplacePieceWithRocket>(1));
  // Four pieces less a bomb and a rocket leave two, so seven of the nine rounds must do nothing.
  // That also shows that bonuses are not replaced again.
  all->AddAction(std::make_shared<PreGameReplacePieceWithLightBulb>(9));  // only two pieces are left
  game.Do(*all);
  int bombs = 0, rockets = 0, bulbs = 0;
  for (int x : {0, 1}) {
    for (int y : {0, 1}) {
      const Match3Chip& chip = game.Chip(x, y);
      // Ids count up each column in turn, so (1, 0) has 2. The new pieces must have kept them.
      EXPECT_EQ(chip.ChipId, x * 2 + y);
      bombs += chip.HasComponent<BombBonusComponent>();
      rockets += chip.HasComponent<RocketBonusComponent>();
      if (auto* bulb = chip.GetComponent<BulbBonusComponent>()) {
        ++bulbs;
        EXPECT_EQ(bulb->MatchingType, y == 1 ? ChipMatching::Red : ChipMatching::Green);
      }
    }
  }
  EXPECT_THAT((std::vector{bombs, rockets, bulbs}), ElementsAre(1, 1, 2));
  EXPECT_EQ(game.Times("GenerationResult"), (std::vector{1, 1, 1, 1}));
}

TEST(PreGameBoosters, LeaveTheBarrelsOfWhichTheLevelMayNeedTheFruit) {
  BonusGame game({"RR",  //
                  "GG"});
  // Barrels are a value of the colour component, so the bottom row still has colours and must be
  // refused for this value alone.
  for (int x : {0, 1}) game.Chip(x, 0).GetComponent<ColorPieceMatchingComponent>()->MatchingType = ChipMatching::Barrel;
  PreGameReplacePieceWithLightBulb bulbs(4);
  game.Do(bulbs);
  for (int x : {0, 1}) {
    EXPECT_TRUE(game.Chip(x, 1).HasComponent<BonusComponent>());
    EXPECT_FALSE(game.Chip(x, 0).HasComponent<BonusComponent>());
  }
}

TEST(PreGameBoosters, EnchantAllPiecesThatCanBe) {
  BonusGame game({"RRG"});
  auto& first = game.Chip(0, 0).AddComponent<EnchantedComponent>(false);
  auto& last = game.Chip(2, 0).AddComponent<EnchantedComponent>(false);
  PreGameWandActivateAction wand;
  game.Do(wand);
  EXPECT_TRUE(first.Enchanted && last.Enchanted);
  EXPECT_THAT(game.Shown("MagicWandResult")[0].text, HasSubstr("2 (x:0, y:0) (x:2, y:0) "));
  auto overlays = game.Shown("SlotsOverlayResult");
  ASSERT_EQ(overlays.size(), 2u);
  // The numbers are the delay of 2960, the flag for dimming without cells, which is off, and a
  // count of no cells.
  EXPECT_THAT(overlays[1].text, HasSubstr("SlotsOverlayResult 2960 0 0 "));
}

TEST(PreGameBoosters, ShootArrowsAtTheMostUsefulPieces) {
  BonusGame game({"RGB",  //
                  "BYY"});
  // The piece at (0, 1) can be enchanted and the one at (1, 1) becomes an immovable piece without
  // colour, so both are sure targets. The third arrow goes to one of the other four at random,
  // which is why just the total is checked. All land at 900 + 3 * 200 - 100 = 1400.
  game.Chip(0, 1).AddComponent<EnchantedComponent>();
  game.Chip(1, 1).RemoveComponent<ColorPieceMatchingComponent>();
  game.Chip(1, 1).AddComponent<ImmovableChipComponent>();
  PreGameArrowVolleyActivateAction volley;
  game.Do(volley);
  auto waves = game.Waves();
  EXPECT_EQ(waves[0][0], 1400);
  EXPECT_EQ(waves[0][1], 1400);
  EXPECT_EQ(game.Times("DestroyChipResult").size(), 3u);
}

}  // namespace
}  // namespace lumora::puzzle
