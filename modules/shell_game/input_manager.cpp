/*
 * Turns the touches of each frame into down, drag and up events.
 */
#include "modules/shell_game/input_manager.h"

#include "engine/objects/world.h"

namespace lumora::shell_game {

void InputManager::Update() {
  // Goes through a copy, so listeners can't disturb the loop. A cancelled touch is told as up,
  // like an ended one.
  for (const Touch& touch : std::vector(GetWorld().Use<Input>().Touches())) {
    switch (touch.phase) {
      case TouchPhase::Began:
        TouchDown.Fire(touch);
        break;
      case TouchPhase::Moved:
        TouchDrag.Fire(touch);
        break;
      case TouchPhase::Still:
        break;
      case TouchPhase::Ended:
      case TouchPhase::Cancelled:
        TouchUp.Fire(touch);
        break;
    }
  }
}

}  // namespace lumora::shell_game
