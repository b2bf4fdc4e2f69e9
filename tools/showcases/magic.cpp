#include "tools/showcases/showcase.h"

namespace lumora {

// The match fills it, and it flies to its goal.
Showcase OneJarShowcase() {
  return {.name = "one_jar",
          .board = {"GYBG",  //
                    "RRRj"},
          .legend = R"("j": "RainbowJar_3")",
          .goals = R"("RainbowJar": 2)",
          .script = [](Show& show) {
            show.Move(show.Match({{0, 0}, {1, 0}, {2, 0}}));
          }};
}

// Both take the same match. The one that is full counts for no goal.
Showcase TwoJarsShowcase() {
  return {.name = "two_jars",
          .board = {"GRBGR",  //
                    "jYYYh"},
          .legend = R"("j": "RainbowJar_2", "h": "HoneyJar_8")",
          .script = [](Show& show) {
            show.Move(show.Match({{1, 0}, {2, 0}, {3, 0}}));
          }};
}

Showcase HitJarsShowcase() {
  return {.name = "hit_jars",
          .board = {"GGBRP",  //
                    "RjhBP"},
          .legend = R"("j": "RainbowJar_1", "h": "HoneyJar_2")",
          .goals = R"("HoneyJar": 2)",
          .script = [](Show& show) {
            for (const int x : {2, 1, 2}) {
              show.Hit({x, 0});
              show.Wait(0.5);
            }
          }};
}

// The first changes its colour, breaks, and wakes the two of the next order.
Showcase MirrorsShowcase() {
  return {.name = "mirrors",
          .board = {"GGBRn",  //
                    "mYnBl"},
          .legend = R"("m": "MagicMirror_s2_o1_itRed", "n": "MagicMirror_s3_o2_itYellow",
                       "l": "MagicMirror_s1_o3_itBlue")",
          .goals = R"("MagicMirror": 4)",
          .script = [](Show& show) {
            for (int hits = 0; hits < 2; ++hits) show.Hit({0, 0});
          }};
}

// One lands and is collected; the other is caught while it is still in the air.
Showcase CarpetsShowcase() {
  return {.name = "carpets",
          .board = {"GGBRl",  //
                    "BRYlR",  //
                    "ccBGY"},
          .legend = R"("c": ["ChipRed", "MagicCarpet"], "l": ["ChipBlue", "MagicCarpetLanding"])",
          .goals = R"("MagicCarpet": 3)",
          .script = [](Show& show) {
            show.Hit({0, 0});
            show.Wait(1.5);
            show.Hit({3, 1});
            show.Hit({1, 0});
            show.Wait(0.7);
            show.Happen([](puzzle::Match3GameBoard& cells, puzzle::GameBoardResults& results) {
              results.AddEvent<puzzle::ChipDestroyAttempt>(cells(4, 2), 300);
            });
          }};
}

Showcase NetsShowcase() {
  return {.name = "nets",
          .board = {"GGBY",  //
                    "RnnN"},
          .legend = R"("n": ["ChipRed", "Net"], "N": ["ChipBlue", "Net"])",
          .script = [](Show& show) {
            show.Hit({1, 0});
          }};
}

}  // namespace lumora
