#include "tools/levels/fairness.h"

#include "puzzle/level/document.h"
#include "puzzle/play/game.h"

namespace lumora::puzzle {

bool CanBeWon(const Json& level) {
  constexpr int Tries = 1000;
  constexpr int MostTaps = 1000;  // a board may give moves back for ever
  for (int seed = 0; seed < Tries; ++seed) {
    Game game(ReadLevel(level), seed);
    while (!game.IsOver() && game.Taps() < MostTaps && game.Tap(AttentivePlayer(game.Board()))) continue;
    if (game.GetOutcome() == Outcome::Won) return true;
  }
  return false;
}

}  // namespace lumora::puzzle
