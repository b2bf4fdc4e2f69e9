/*
 * Sends the player into character customization from a story flow, and tells graphs whether it has
 * been completed; both nodes rely on the injected flow manager.
 */
#include "story/missions/nodes/customization_nodes.h"

#include "engine/services/container.h"
#include "framework/contracts/customization.h"

namespace lumora {

void CustomizationNode::Inject(Injector& needs) { needs(flowManager); }

void StartCharacterCustomization::RegisterPorts(Ports& ports) {
  ports.In("In", [this] {
    // The callback may come after the node is gone, so it holds a Ref and checks it.
    flowManager->StartCustomization([self = Ref(*this)] {
      if (self) self->completed.Call();
    });
  });
  ports.Out("Completed", completed);
}

void PlayerHasCompletedCustomization::RegisterPorts(Ports& ports) {
  ports.Out("Completed", [this] { return flowManager->HasCompletedCustomization(); });
}

}  // namespace lumora
