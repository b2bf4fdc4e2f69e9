#pragma once
#include <string>

#include "tests/runs/game_run.h"

namespace lumora {

// Somebody who plays for the first time. He does what the tutorials of the map show him, and in between only what they
// have taught: wins a level for a star, and spends it on a bubble.
class Newcomer {
 public:
  explicit Newcomer(GameRun& run) : run(run), player(run.GetPlayer()), map(run.OnMap()) {}

  void PlayUntil(const std::string& scene);  // of the next chapter

 private:
  void GoOn();
  void DoAsShown();
  std::string AffordableMission();

  GameRun& run;
  Player& player;
  StoryPlayer& map;
};

}  // namespace lumora
