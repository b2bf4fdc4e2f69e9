/*
 * Plays small boards to check which bonus a destroyed group leaves on the tapped cell, and when
 * the generator that makes it acts. Boards are written from the top row down while y counts from
 * the bottom, so the last string is y 0; a dot is a cell without a piece and # a hole. The tests
 * tap or hit a cell, then compare the rows, the results shown or the counts of the goals. In rows
 * that are read back, a bonus shows as B.
 */
#include "puzzle/features/bonuses/bonus_generators.h"

#include <gmock/gmock.h>

#include "puzzle/core/board/solid_body.h"
#include "puzzle/features/bonuses/combinations.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/features/testing.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using enum RocketBonusComponent::Orientation;

// What a tap on a group of this size leaves on the tapped cell.
std::string LeftBy(int size, ZudaDerConstants constants = {}) {
  // The group comes first and holes fill the rest of the 12 cells, so no other piece can join in.
  // The size has to be from 2 to 12, as the tap is at x 1 and 12 - size must not go below zero.
  BonusGame game({std::string(size, 'R') + std::string(12 - size, '#')});
  game.Start();
  // Has to come before the tap, which is when the bonus is chosen from these constants.
  game.core.GameBoard().Constants = constants;
  game.Tap(1, 0);
  const Match3Chip* chip = game.Slot(1, 0).Chip();
  return chip ? chip->GetComponent<BonusComponent>()->ToString() : "";
}

// By default a rocket takes 5 pieces, a bomb 8 and a bulb 10, so the sizes on both sides of each
// limit are tried.
TEST(BonusGenerators, LeaveABonusByTheSizeOfTheGroup) {
  EXPECT_EQ(LeftBy(4), "");
  EXPECT_EQ(LeftBy(5), "RocketBonusComponent");
  EXPECT_EQ(LeftBy(7), "RocketBonusComponent");
  EXPECT_EQ(LeftBy(8), "Extent: 2");
  EXPECT_EQ(LeftBy(9), "Extent: 2");
  EXPECT_EQ(LeftBy(10), "Bulb: Red");
  EXPECT_EQ(LeftBy(12), "Bulb: Red");
  EXPECT_EQ(LeftBy(3, {.RocketChipRequirement = 3}), "RocketBonusComponent");
  // Nine pieces meet both requirements, and the bomb wins although it needs fewer than the rocket.
  EXPECT_EQ(LeftBy(9, {.RocketChipRequirement = 9, .BombChipRequirement = 6}), "Extent: 2");
}

// The way is a majority vote of the five pieces: 2 horizontal ones give a vertical rocket, 3 a
// horizontal one. What the group showed before the tap and the rocket that is left have to agree.
TEST(BonusGenerators, GiveTheRocketTheWayThatItsGroupShowed) {
  for (int horizontal : {0, 2, 3, 5}) {  // of its pieces; they differ when some have just become what they are
    BonusGame game({"RRRRRG"});
    game.Start();
    for (int x = 0; x < 5; ++x)
      game.Chip(x, 0).GetComponent<ChipStorageComponent>()->RocketIsHorizontal = x < horizontal;
    game.Tap(5, 0);  // destroys nothing
    const auto shown = game.Shown("GroupUpdatedViewResult");
    const bool isHorizontal = horizontal > 2;
    for (int x = 0; x < 5; ++x) EXPECT_THAT(shown.at(x).text, HasSubstr(isHorizontal ? " 1 (x:" : " 0 (x:"));
    game.Tap(2, 0);
    EXPECT_EQ(game.Chip(2, 0).GetComponent<RocketBonusComponent>()->RocketOrientation,
              isHorizontal ? Horizontal : Vertical);
  }
}

// The body at y 1 rests on the G at (0, 0), which keeps the gap at (1, 0) open. The tap takes all
// five reds, body included, and leaves a rocket at (1, 1); nothing holds it there any more, so it
// has to fall to (1, 0).
TEST(BonusGenerators, LeaveNothingInTheAirWhereABodyHasHeldItsPieces) {
  BonusGame game({"RRRY",  //
                  "RRYB",  //
                  "G.BP"});
  for (int x : {0, 1}) game.Chip(x, 1).AddComponent<PartOfSolidBodyComponent>(1);
  game.Tap(1, 1);
  EXPECT_THAT(game.Rows(), ElementsAre("...Y",    //
                                       "..YB",    //
                                       "GBBP"));  // the rocket is a piece of the kind "Bonus"

  BonusGame broken({"GBYP",  //
                    "RRPP",  //
                    "R.YY"});
  for (int x : {0, 1}) broken.Chip(x, 1).AddComponent<PartOfSolidBodyComponent>(1);
  broken.Start();
  // Takes just the left piece of the body. The right one is then free to drop into the gap at (1,
  // 0), and G and B move down one cell.
  DestroyChipAction hit({0, 1});
  broken.Do(hit);
  EXPECT_THAT(broken.Rows(), ElementsAre("..YP",  //
                                         "GBPP",  //
                                         "RRYY"));
}

TEST(BonusGenerators, MakeAPieceThatFallsCountsForItsGoalAndGoesOff) {
  auto rockets = std::make_shared<RocketCollectTarget>(2);
  auto bombs = std::make_shared<BombCollectTarget>(1);
  BonusGame game({"RRRRR",  //
                  "GGBGY"},
                 {.targets = {rockets, bombs}});
  game.Tap(0, 1);
  EXPECT_EQ(game.Chip(0, 1).ChipId, 10000);
  EXPECT_THAT(game.Shown("BonusGenerationResult")[0].text, HasSubstr("10000 (x:0, y:1) (x:0, y:0)"));
  // The rocket rests on this pair of greens, which is too small for a bonus of its own, so the
  // rocket drops into the emptied cell.
  game.Tap(0, 0);
  EXPECT_THAT(game.Rows(), ElementsAre(".....",  //
                                       "B.BGY"));
  // Making the rocket and letting it fall count nothing; the goal goes up when the rocket goes
  // off.
  EXPECT_EQ(rockets->CurrentAmount(), 0);
  game.Tap(0, 0);
  EXPECT_EQ(rockets->CurrentAmount(), 1);
  EXPECT_EQ(bombs->CurrentAmount(), 0);
}

TEST(BonusGenerators, CountEachPieceOfACombinationAndTheCombinationItself) {
  auto rockets = std::make_shared<RocketCollectTarget>(9);
  auto crosses = std::make_shared<RocketPlusRocketCollectTarget>(9);
  BonusGame game({"RRRRRGGGGG"}, {.targets = {rockets, crosses}});
  game.Tap(4, 0);
  game.Tap(5, 0);
  EXPECT_THAT(game.Rows(), ElementsAre("....BB...."));
  // The two rockets lie side by side, so this tap joins them. It is the third tap, which brings
  // the 20 moves down to 17.
  game.Tap(4, 0);
  EXPECT_EQ(rockets->CurrentAmount(), 2);
  EXPECT_EQ(crosses->CurrentAmount(), 1);
  EXPECT_THAT(game.Rows(), ElementsAre(".........."));
  EXPECT_EQ(game.MovesLeft(), 17);
}

// The cell still has its piece when the game starts, so the generator stays idle. Once the hit has
// emptied the cell, the bomb appears and the generator is gone.
TEST(BonusGenerators, WaitUntilTheCellIsEmpty) {
  BonusGame game({"RG"});
  game.Slot(0, 0).AddComponent<BombGeneratorComponent>();
  game.Start();
  EXPECT_TRUE(game.Slot(0, 0).HasComponent<BonusGeneratorComponent>());
  DestroyChipAction hit({0, 0});
  game.Do(hit);
  EXPECT_FALSE(game.Slot(0, 0).HasComponent<BonusGeneratorComponent>());
  EXPECT_TRUE(game.Chip(0, 0).HasComponent<BombBonusComponent>());
}

// A clone keeps the bonus that it is to make, here a bomb of extent 3, but drops the state of one
// particular run. The bomb left after the hit shows that the copy works by itself.
TEST(BonusGenerators, StartAnewWhenCopied) {
  auto generator = Make<SimpleBonusGenerator>(Make<BombBonusComponent>(3));
  generator->ActivateAfterCreation = true;
  generator->Time = 2000;
  generator->ComponentThatStartedGeneration = Make<ChipReplacedByBonusFlagComponent>();
  auto copy = generator->Clone();
  auto& copied = static_cast<SimpleBonusGenerator&>(*copy);
  EXPECT_FALSE(copied.ActivateAfterCreation);
  EXPECT_EQ(copied.Time, 0);
  EXPECT_EQ(copied.ComponentThatStartedGeneration, nullptr);
  BonusGame game({"R"});
  game.Slot(0, 0).AddComponent(std::move(copy));
  DestroyChipAction hit({0, 0});
  game.Do(hit);
  EXPECT_EQ(game.Chip(0, 0).GetComponent<BombBonusComponent>()->Extent, 3);
}

}  // namespace
}  // namespace lumora::puzzle
