#pragma once
#include "engine/services/container.h"
#include "game/game.h"
#include "tests/runs/game_run.h"

namespace lumora {

// Plays as somebody who never pays: wins levels, mends the town with their stars, waits for lives and chests, and takes
// what is offered on the way.
class ThriftyPlayer {
 public:
  explicit ThriftyPlayer(GameRun& run) : run(run), player(run.GetPlayer()), map(run.OnMap()) {}

  void WinLevels(int count);  // or all that are left; and plays every mission that their stars pay for
  void SeeAtLeast(const std::string& item, int amount);
  void ClaimSeason();  // all that its coins have reached

 private:
  void PlayMissions();
  void OpenChests();  // each once its time has run out
  void Open();        // the one that is ready
  void TakeWhatIsOffered();
  bool CanPayFor(const std::string& mission);
  template <class T>
  std::shared_ptr<T> Get() {
    return run.GetGame().world.PersistentScene().container->Get<T>();
  }

  GameRun& run;
  Player& player;
  StoryPlayer& map;
};

}  // namespace lumora
