#include "sdk/flows/flow_types.h"

#include <initializer_list>

namespace lumora {
namespace {

template <class Enum>
std::string_view NameAmong(Enum value, std::initializer_list<std::string_view> names) {
  return static_cast<size_t>(value) < names.size() ? names.begin()[static_cast<size_t>(value)] : "?";
}

}  // namespace

std::string_view ToText(FlowStateEnum state) {
  return NameAmong(state, {"NotDefined", "NotActive", "Active", "UsedTraitsOrEventsDoNotExist",
                           "FlowModelIsIncompatibleWithCurrentAppVersion"});
}

std::string_view ToText(FlowActivationResult result) {
  return NameAmong(result, {"Success", "AlreadyActive", "IncompatibleWithCurrentAppVersion",
                            "InitialConditionsAreNotSatisfied", "FlowNotExists"});
}

std::string_view ToText(FlowTerminationReason reason) {
  return NameAmong(reason, {"EndNodeReached", "StoppedManually", "MaxCycleTransitionsOverflow", "RemovedFromServer",
                            "FlowModelUpdated", "UsedTraitsOrEventsDoNotExist",
                            "FlowModelIsIncompatibleWithCurrentAppVersion", "FlowFilesCorruptedOrNotExists"});
}

}  // namespace lumora
