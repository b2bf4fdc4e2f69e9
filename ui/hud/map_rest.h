#pragma once
#include <memory>
#include <optional>

#include "framework/contracts/levels.h"
#include "framework/contracts/popups.h"

namespace lumora {

class Container;
class HudStateMachine;
class World;

// Whether the player has the story's map to himself: no mission, reward, tutorial or popup wants him, nor a chest's
// small one. What has time waits for that, so that the screen belongs to one thing at a time.
class MapRest {
 public:
  void Inject(Injector& needs);

  // The map takes touches, if no popup or tutorial lies over it; never in a game without that map.
  bool IsShown();
  bool IsFree();  // right now; always in a game without that map
  // For how long, if asked in each frame, and since a finger last did something: what comes up by itself would swallow
  // a tap, and end a drag. A frame that hangs counts little. None in a game without that map.
  std::optional<double> Seconds();
  void StartOver();

 private:
  HudStateMachine* Hud();  // null in a game without that map

  std::shared_ptr<Container> hud;  // both may be null
  std::shared_ptr<IMapTutorialsManager> tutorials;
  std::shared_ptr<IPopupViewManager> popups;
  std::shared_ptr<World> world;
  double since = 0;  // on the world's clock
};

}  // namespace lumora
