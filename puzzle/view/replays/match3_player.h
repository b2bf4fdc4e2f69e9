#pragma once
#include <memory>
#include <string>

#include "base/event.h"
#include "puzzle/level/action_script.h"

namespace lumora {

class Injector;
class Match3Controller;
class World;
namespace puzzle {
struct Match3Level;
}

// Plays a level for somebody who works on it, in a puzzle scene beside their own, and collects the actions. A board
// that finds it active in its container plays its level.
class Match3Player {
 public:
  static constexpr const char* SceneName = "ZudaDerGameScene";

  Event<bool> OnPlay;                 // true when it starts, false when it stops
  Event<Match3Controller&> OnLoaded;  // the board is there, and starts its level in a later frame

  void Inject(Injector& needs);

  void PlayLevel(std::shared_ptr<puzzle::Match3Level> level);  // uses it up
  void Stop();
  bool IsActive() const { return isActive; }
  const std::shared_ptr<puzzle::Match3Level>& Level() const { return level; }

  // Those that reached the rules, as puzzle/level/action_script.h reads them.
  std::string GetActionsJson() const { return puzzle::WriteActions(actions).Write(true); }

 private:
  void OnSceneLoaded();

  std::shared_ptr<World> world;
  std::shared_ptr<puzzle::Match3Level> level;
  bool isActive = false;
  puzzle::Actions actions;
  Subscription loading, collecting;
};

}  // namespace lumora
