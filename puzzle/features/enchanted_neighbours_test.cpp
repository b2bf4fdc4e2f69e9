/*
 * Checks that a piece enchanted twice affects the piece beside it as a match there would. A table
 * pairs a function that puts one special piece on the board with the name of the view result that
 * piece must show. For each row a new game is built, the piece is put at (1, 1) before Start, and
 * its left neighbour at (0, 1) is enchanted twice.
 */
#include <gtest/gtest.h>

#include "puzzle/features/harvest/flower_bed.h"
#include "puzzle/features/magic/magic_mirror.h"
#include "puzzle/features/magic/torch.h"
#include "puzzle/features/obstacles/bush.h"
#include "puzzle/features/obstacles/dragon.h"
#include "puzzle/features/obstacles/testing.h"

namespace lumora::puzzle {
namespace {

TEST(DoublyEnchantedPieces, CountForTheirNeighboursLikeAMatch) {
  const struct {
    // The lambdas capture nothing, so each converts to this plain pointer, with auto deduced as
    // ObstacleGame.
    void (*put)(ObstacleGame& game, int x, int y);
    const char* shown;
  } cases[] = {
      {[](auto& game, int x, int y) {
         game.template Put<BushComponent, DestructibleChipComponent, DestructChipFinalizerComponent,
                           BushDestructionViewResultsComponent>(x, y);
       },
       "RemoveBushViewResult"},
      {[](auto& game, int x, int y) { game.template Put<TorchComponent, DestructibleChipComponent>(x, y); },
       "LightTorchResult"},
      {[](auto& game, int x, int y) {
         game.template Put<FlowerBedComponent>(x, y, true);
         game.template Put<FlowerBedComponent>(3, 0, false);
       },
       "MoveBeeResult"},
      {[](auto& game, int x, int y) {
         game.template Put<MagicMirrorComponent, DestructibleChipComponent>(x, y, 2, 1, ChipMatching::Red);
       },
       "MagicMirrorChangeTargetViewResult"},
      {[](auto& game, int x, int y) { game.template Put<DragonComponent>(x, y); }, "DragonTakeoffAnimationResult"},
  };
  for (const auto& [put, shown] : cases) {
    ObstacleGame game({"GYBG",  //
                       "RGBY",  //
                       "GBYG"},
                      {.prepare = [](Match3Core& core) { core.RegisterManager<DragonManager>(); }});
    put(game, 1, 1);
    game.Start();
    game.EnchantTwice(0, 1);
    // Exactly one result is expected, so a piece that reacts twice fails as well as one that does
    // not react.
    EXPECT_EQ(game.Shown(shown).size(), 1u) << shown;
  }
}

}  // namespace
}  // namespace lumora::puzzle
