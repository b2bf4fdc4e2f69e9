#pragma once
#include "sdk/flows/runtime_flow.h"

namespace lumora {

// Whether a flow may run on this device, for this player.
class FlowAvailabilityEvaluator {
 public:
  explicit FlowAvailabilityEvaluator(const FlowServices& services) : services(services) {}

  // Whether the app declares all events and traits that the flow uses. Each of the two is checked once for a version of
  // the declarations, which the record then notes.
  bool UsedEventsAndTraitsExist(const ClientFlow& model, FlowSerializationData& record) const;
  bool IsInitialConditionsSatisfied(const ClientFlow& model, bool ignoreTargetFormula) const;

 private:
  const FlowServices& services;
};

}  // namespace lumora
