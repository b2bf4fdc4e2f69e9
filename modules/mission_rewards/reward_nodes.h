#pragma once

namespace lumora {

struct ModuleLibrary;

// The nodes of the graph "RewardsUX". What they do is told by the operation of IMissionRewardsFlowManager that has the
// same name.
void AddRewardNodes(ModuleLibrary& library);

}  // namespace lumora
