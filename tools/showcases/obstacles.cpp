/*
 * Describes shows of obstacles and of pieces that drop something for a goal. Most scripts tap, hit
 * or match through the rules, so the board and its view change together. Those marked isOnlyShown
 * hand results straight to the view, and the rules do not learn of them.
 */
#include "puzzle/features/bubble.h"
#include "puzzle/features/obstacles/strength_obstacles.h"
#include "tools/showcases/showcase.h"

namespace lumora {

Showcase BarrelsShowcase() {
  return {.name = "barrels",
          .board = {"GYBG",  //
                    "bbbR"},
          .legend = R"("b": "ChipBarrel")",
          .script = [](Show& show) {
            show.Move(show.Match({{0, 0}, {1, 0}, {2, 0}}));
          }};
}

// Five of a colour would gather into a bonus; barrels stay where they are.
Showcase TappedBarrelsShowcase() {
  return {.name = "tapped_barrels",
          .board = {"GYbbG",  //
                    "bbbRR"},
          .legend = R"("b": "ChipBarrel")",
          .script = [](Show& show) {
            // The five barrels touch: three in the lower row, then {2, 1} above the third and {3,
            // 1} next to it.
            show.Tap({0, 0});
            show.Hit({3, 1});
          }};
}

Showcase LinesShowcase() {
  return {.name = "lines",
          .board = {"YBrGYB",  //
                    "GYrBGY",  //
                    "eeeeeG",  //
                    "BGrYrB"},
          .legend = R"("e": ["ChipBlue", "EnchanceAfterMatch"], "r": ["ChipRed", "EnchancedChipOff"])",
          .script = [](Show& show) {
            // Match does not work out the shape from the cells, so its name is given along; the
            // cells are the five e pieces.
            show.Move(show.Match({{0, 1}, {1, 1}, {2, 1}, {3, 1}, {4, 1}}, "5LineHorizontal"));
          }};
}

Showcase AddBubbleShowcase() {
  return {.name = "add_bubble",
          .board = {"GRBB"},
          .script =
              [](Show& show) {
                // Only the view gets this bubble; for the rules the piece at {1, 0} stays a plain
                // red one.
                show.Hand(puzzle::AddBubbleViewResult{{1, 0}});
              },
          .isOnlyShown = true};
}

Showcase DestroyedObstaclesShowcase() {
  return {.name = "destroyed_obstacles",
          .board = {"cRRg"},
          .legend = R"("c": "Crate_3", "g": "GoldenOre_3")",
          .script =
              [](Show& show) {
                show.Hand(puzzle::DestroyCrateViewResult{{0, 0}}, 0, 300);
                // Hand returns when its animation has ended, so the ore goes after the crate, not
                // together with it.
                show.Hand(puzzle::DestroyGoldenOreViewResult{{3, 0}}, 0, 300);
              },
          .isOnlyShown = true};
}

Showcase SouvenirsShowcase() {
  return {.name = "souvenirs",
          .board = {"TYBGU",  //
                    "BtdrY",  //
                    "GRuRB",  //
                    "YmeGG"},
          .legend = R"("T": "TicketGenerator", "U": "BubbleGenerator", "t": "MobileBlocker", "r": "Radio",
                       "u": ["ChipRed", "Bubble"], "m": "Multiplayer_1011", "d": "DropPiece_1x1",
                       "e": ["ChipRed", "DropPieceReceiver"])",
          .goals = R"("Ticket": 5, "RadioNote": 5, "Bubble": 5, "DropPiece": 2)",
          .script = [](Show& show) {
            // Taps the red piece u in its bubble, with red on its left, right and below. The drop
            // piece d stands above it, in the same column as the receiver e at {2, 0}.
            show.Tap({2, 1});
          }};
}

// Each of them is hit until nothing more happens to it.
Showcase HitsShowcase() {
  return {.name = "hits",
          .board = {"GGYYP",  //
                    "ctxbw"},
          .legend =
              R"("c": "Chest", "t": "Torch", "x": "BuriedCrystal", "b": "ChipBarrel", "w": ["ChipRed", "WishingWell"])",
          .goals = R"("WishingWellDrop": 9)",
          .script = [](Show& show) {
            // One hit each for t, x, b and w, then three for the chest c at the left end.
            for (const int x : {1, 2, 3, 4, 0, 0, 0}) show.Hit({x, 0});
          }};
}

}  // namespace lumora
