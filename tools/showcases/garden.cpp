/*
 * Describes shows of plants, a bee and fruit as data: each function returns a Showcase whose
 * script Show::Play runs later. Board rows are written from the top while cells count from the
 * lower left, so {0, 0} is the first letter of the last row.
 */
#include "puzzle/features/obstacles/bush.h"
#include "tools/showcases/showcase.h"

namespace lumora {

// Two moves let a bush grow each; a match beside them cuts one back.
Showcase BushesShowcase() {
  return {.name = "bushes",
          .board = {"YRRR",  //
                    "usss"},
          .legend = R"("u": ["Bush", "BushSpawner"], "s": ["ChipBlue", "BushSpawner"])",
          .managers = [](puzzle::Match3Core& core) { core.RegisterManager<puzzle::BushManager>(); },
          .script =
              [](Show& show) {
                show.Move();
                show.Move();
                // Happen instead of Move: the match is applied without a third move beginning.
                show.Happen(show.Match({{2, 1}, {3, 1}}));
              }};
}

// A golden one grows from the enchanted piece.
Showcase SproutsShowcase() {
  return {.name = "sprouts",
          .board = {"YBRR",  //
                    "gegr"},
          .legend = R"("g": ["ChipGreen", "BeanPlot"], "e": ["ChipGreen", "EnchancedChipOff", "BeanPlot"],
                       "r": ["ChipRed", "BeanPlot"])",
          .goals = R"("Sprout": 9)",
          .script = [](Show& show) {
            // The event is put in by hand for the piece e at {1, 0}, with no match or tap before
            // it.
            show.Happen([](puzzle::Match3GameBoard& cells, puzzle::GameBoardResults& results) {
              results.AddEvent<puzzle::EnchantedEvent>(cells(1, 0), 0, cells(1, 0));
            });
            show.Wait(0.3);
            // The green pieces g, e, g fill cells 0 to 2 of the lower row; the r beside them is
            // red.
            show.Tap({0, 0});
          }};
}

Showcase BeeShowcase() {
  return {.name = "bee",
          .board = {"GRRf",  //
                    "BPRG",  //
                    "FGBP"},
          .legend = R"("F": "FlowerBed_Bee", "f": "FlowerBed")",
          .script = [](Show& show) {
            show.Hit({0, 0});
          }};
}

Showcase FruitBulbShowcase() {
  return {.name = "fruit_bulb",
          .board = {"fGfBf",  //
                    "RYBYG",  //
                    "fffff",  //
                    "fffff"},
          .legend = R"("f": "ChipFruit")",
          .script = [](Show& show) {
            show.Tap({2, 0});
            show.Wait(0.5);
            // A tap names a cell, not a piece, so this one goes to whatever lies there after the
            // first.
            show.Tap({2, 0});
          }};
}

}  // namespace lumora
