#pragma once
#include "base/interface.h"
#include "engine/device/input.h"
#include "engine/objects/object.h"

namespace lumora::shell_game {

struct IInputManager : Interface {
  Event<const Touch&> TouchDown, TouchUp, TouchDrag;
};

// Tells every frame what the fingers do.
class InputManager final : public Component, public IInputManager {
 public:
  void Describe(Fields&) override {}
  void Update() override;
};

}  // namespace lumora::shell_game
