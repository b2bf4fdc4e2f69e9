#include <gmock/gmock.h>

#include "puzzle/features/bubble.h"
#include "puzzle/features/obstacles/mobile_blocker.h"
#include "puzzle/features/obstacles/piece_generators.h"
#include "puzzle/features/obstacles/radio.h"
#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

void PutTicket(ObstacleGame& game, int x, int y) {
  game.Put<MobileBlockerComponent, MovesAccumulator, GravityApplierZudaDer, DestructChipFinalizerComponent,
           DestructImmediatelyChipComponent>(x, y);
}

TEST(Radio, PlaysOneNoteForAGroupAndOneForEachHit) {
  auto notes = std::make_shared<RadioNoteCollectedTarget>(10);
  ObstacleGame game({"RRB",  //
                     "RGB"},
                    {.targets = {notes}});
  game.Put<RadioComponent, ImmovableChipComponent>(1, 0);
  game.Tap(0, 0);
  EXPECT_EQ(notes->CurrentAmount(), 1);
  game.Happen([](Match3GameBoard& board, GameBoardResults& results) {
    for (int i = 0; i < 2; ++i) results.AddEvent<ChipDestroyAttempt>(board(1, 0), 0);
  });
  EXPECT_EQ(notes->CurrentAmount(), 3);
  EXPECT_EQ(game.Shown("RadioActivatedViewResult").at(0).duration, 50);
  EXPECT_THAT(game.Rows(), ElementsAre("..B", ".?B"));
}

TEST(MobileBlocker, GoesWithAGroupBesideTheCellItHasFallenTo) {
  ObstacleGame game({"RBW",  //
                     "YBW",  //
                     "GGW",  //
                     "PYW"});
  PutTicket(game, 0, 3);
  game.Tap(0, 1);
  EXPECT_THAT(game.Rows(), ElementsAre("..W", "?BW", "YBW", "PYW"));
  game.Tap(1, 1);
  EXPECT_THAT(game.Rows(), ElementsAre("..W", "..W", "Y.W", "PYW"));
  EXPECT_THAT(game.Shown("MobileBlockerDestroyedViewResult").at(0).text, HasSubstr("(x:0, y:2)"));
}

TEST(Generators, ThrowOneThingForEveryHitOnceTheBoardIsStable) {
  ObstacleGame game({"RRB",  //
                     "RGB",  //
                     "YPY"});
  game.Put<BubbleGeneratorComponent, ImmovableChipComponent>(1, 1);
  auto bubbles = [&] {
    return std::ranges::count_if(game.core.GameBoard().AllSlots(),
                                 [](const Match3Slot* slot) { return slot->HasComponent<BubbleComponent>(); });
  };
  game.Tap(0, 2);
  EXPECT_EQ(bubbles(), 1);
  EXPECT_GT(game.Shown("GenerateBubbleViewResult").at(0).phase, 0);
  game.Tap(1, 1);  // tapping does nothing
  EXPECT_EQ(bubbles(), 1);
  game.Hit(1, 1);
  EXPECT_EQ(bubbles(), 2);
  EXPECT_FALSE(game.Slot(1, 1).HasComponent<BubbleComponent>());
}

TEST(Generators, MakeTicketsOfColouredPiecesOnly) {
  constexpr char kNoPlace[] = "Didn't find place for new ticket!";
  ObstacleGame game({"RG#"});
  game.Put<TicketGeneratorComponent, ImmovableChipComponent>(0, 0);
  int32_t id = game.Chip(1, 0).ChipId;
  game.Hit(0, 0);
  EXPECT_TRUE(game.Chip(1, 0).HasComponent<MobileBlockerComponent>());
  EXPECT_EQ(game.Chip(1, 0).ChipId, id);
  EXPECT_THAT(game.warnings, Not(Contains(kNoPlace)));
  game.Hit(0, 0);
  EXPECT_THAT(game.warnings, Contains(kNoPlace));
  game.Hit(1, 0);
  EXPECT_THAT(game.Rows(), ElementsAre("?.#"));
}

TEST(Generators, TakeTheirTicketOutOfItsGroup) {
  ObstacleGame game({"GRRRRWW"});
  game.Put<TicketGeneratorComponent, ImmovableChipComponent>(0, 0);
  game.Hit(0, 0);
  for (const Match3Slot* slot : game.core.GameBoard().AllSlots()) {
    if (!slot->CurrentGroup) continue;
    for (const Match3Slot* member : slot->CurrentGroup->Slots) EXPECT_FALSE(OnPiece<MobileBlockerComponent>(member));
  }
}

}  // namespace
}  // namespace lumora::puzzle
