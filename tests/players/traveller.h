#pragma once
#include "tests/players/random_player.h"

namespace lumora {

// Somebody with two devices who plays in trains: the server or its economy goes and comes, requests and answers are
// late or lost, the game is killed, reinstalled and taken up on the other device. He earns and spends wherever he can,
// and taps at random besides. At last he rests: with the server there, both devices come into step, and he looks
// whether all his goods are there.
class Traveller : public RandomPlayer {
 public:
  static constexpr int Runs = 8, RunsOfRest = 4;  // the latter among them

  Traveller(GameRun& run, uint32_t seed, int runsLeft);  // without this one

  std::string NextLine() override;

 private:
  void Rest(int runsLeft);
  void Board();  // from one run of the game to the next
  void PlanAnAct();
  std::string Shop();
  std::string ACall();  // to the server

  int actsLeft, tapsLeft, glancesInShop = 0;
};

}  // namespace lumora
