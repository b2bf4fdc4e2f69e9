#include "puzzle/features/obstacles/dragon.h"
#include "tools/showcases/showcase.h"

namespace lumora {

// A match beside it sends it off, the next two take a coin each, and with the second move it is back.
Showcase DragonShowcase() {
  return {.name = "dragon",
          .board = {"GYBRG",  //
                    "RDdYB",  //
                    "RddYG"},
          .legend = R"("D": "Dragon", "d": "DragonBody")",
          .goals = R"("DragonCoin": 5)",
          .managers = [](puzzle::Match3Core& core) { core.RegisterManager<puzzle::DragonManager>(); },
          .script =
              [](Show& show) {
                show.Move(show.Match({{0, 0}, {0, 1}}));
                show.Happen(show.Match({{3, 0}, {3, 1}}));
                show.Move(show.Match({{0, 0}, {0, 1}}));
              }};
}

// The light of the runestone wakes the crystal ball, and both go with the third hit.
Showcase StonesShowcase() {
  return {.name = "stones",
          .board = {"GGBrr",  //
                    "sGYcr"},
          .legend = R"("s": "Runestone_Orange_1", "c": "CrystalBall_1", "r": ["ChipRed", "EnchancedChipOff"])",
          .goals = R"("Runestone": 1, "CrystalBall": 1, "Red": 9)",
          .script = [](Show& show) {
            for (int hit = 0; hit < 3; ++hit) show.Hit({0, 0});
          }};
}

}  // namespace lumora
