#pragma once
#include <cstdint>
#include <string>
#include <string_view>

// What the game and the SDK both say about a flow.
namespace lumora {

enum class FlowStateEnum {
  NotDefined,  // new, or its model has changed: it is judged at the next load
  NotActive,   // until the game activates it or a new model comes
  Active,
  UsedTraitsOrEventsDoNotExist,
  FlowModelIsIncompatibleWithCurrentAppVersion
};

enum class FlowActivationResult : uint8_t {
  Success,
  AlreadyActive,
  IncompatibleWithCurrentAppVersion,
  InitialConditionsAreNotSatisfied,
  FlowNotExists
};

enum class FlowTerminationReason : uint8_t {
  EndNodeReached,
  StoppedManually,
  MaxCycleTransitionsOverflow,
  RemovedFromServer,
  FlowModelUpdated,
  UsedTraitsOrEventsDoNotExist,
  FlowModelIsIncompatibleWithCurrentAppVersion,
  FlowFilesCorruptedOrNotExists
};

// Their names, for logs.
std::string_view ToText(FlowStateEnum state);
std::string_view ToText(FlowActivationResult result);
std::string_view ToText(FlowTerminationReason reason);

struct FlowTerminationArgs {
  FlowTerminationReason Reason{};
};

struct QVFlowNode {
  uint16_t Id = 0;
  std::string Name;
};

}  // namespace lumora
