#include "puzzle/features/harvest/drop_piece.h"

#include <gmock/gmock.h>

#include "puzzle/core/board/immovable.h"
#include "puzzle/core/board/solid_body.h"
#include "puzzle/features/obstacles/testing.h"
#include "puzzle/features/quest_targets.h"

namespace lumora::puzzle {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct DropPiece : testing::Test {
  std::shared_ptr<DropPieceCollectedTarget> drops = std::make_shared<DropPieceCollectedTarget>(10);
  void Put(ObstacleGame& game, int x, int y, DropPieceComponent::DropPieceType type) {
    game.Put<DropPieceComponent, PartOfSolidBodyComponent, MovesAccumulator, GravityApplierZudaDer,
             DestructChipFinalizerComponent, DestructViewResultsComponent>(x, y, type);
  }
};

TEST_F(DropPiece, IsCollectedInAReceiver) {
  ObstacleGame game({"RWG",  //
                     "YWY",  //
                     "GWY"},
                    {.targets = {drops}});
  Put(game, 2, 2, DropPieceComponent::DropPieceType::DropPiece_1x1);
  game.Slot(2, 0).AddComponent<DropPieceReceiverComponent>();
  game.Hit(2, 1);
  EXPECT_EQ(drops->CurrentAmount(), 0);
  EXPECT_THAT(game.Rows(), ElementsAre("RW.", "YW?", "GWY"));
  game.Hit(2, 0);
  EXPECT_EQ(drops->CurrentAmount(), 1);
  EXPECT_THAT(game.Rows(), ElementsAre("RW.", "YW.", "GW."));
}

TEST_F(DropPiece, OfFourCellsFallsAndCountsAsOne) {
  using enum DropPieceComponent::DropPieceType;
  ObstacleGame game({"RGW",  //
                     "YPW",  //
                     "BBW"},
                    {.targets = {drops}});
  for (int x : {0, 1}) {
    for (int y : {1, 2}) Put(game, x, y, DropPiece_2x2);
    game.Slot(x, 0).AddComponent<DropPieceReceiverComponent>();
  }
  game.Tap(0, 0);
  EXPECT_EQ(drops->CurrentAmount(), 1);
  EXPECT_THAT(game.Rows(), ElementsAre("..W", "..W", "..W"));
  EXPECT_THAT(game.Shown("CloneDropPiecesToTargetAreaViewResult").at(0).text, HasSubstr("(x:0, y:1)"));
}

TEST_F(DropPiece, OfTwoCellsPassesAMultiplierWhicheverColumnIsEmptiedLast) {
  for (const int first : {0, 1}) {
    ObstacleGame game({"WWG",  //
                       "YPG",  //
                       "RBG"},
                      {.targets = {drops}});
    for (int x : {0, 1}) Put(game, x, 2, DropPieceComponent::DropPieceType::DropPiece_2x1);
    game.Chip(0, 1).AddComponent<ImmovableChipComponent>();
    game.Chip(0, 1).AddComponent<TransparentBodyComponent>();
    game.Hit(1, 1);
    game.Hit(first, 0);
    EXPECT_THAT(game.Rows(), ElementsAre("??G", "Y.G", first ? "R.G" : ".BG"));
    game.Hit(1 - first, 0);
    EXPECT_THAT(game.Rows(), ElementsAre("..G", "Y.G", "??G"));
  }
}

}  // namespace
}  // namespace lumora::puzzle
