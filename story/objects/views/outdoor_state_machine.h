#pragma once
#include "story/shell/state_machine_manager.h"

namespace lumora {

class UpgradableMapObject;
struct IServices;

// Is to decide whether its object is seen from inside or from outside. It is made before the object's view.
class OutdoorStateMachine final : public IStateMachine {
 public:
  void Initialize(IServices&, UpgradableMapObject&) {}
  std::string Group() const override { return "OutdoorStateMachine"; }
  void Process() override {}
};
using IOutdoorController = OutdoorStateMachine;

}  // namespace lumora
