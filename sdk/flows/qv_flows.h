#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/event.h"
#include "sdk/flows/flow_types.h"
#include "sdk/flows/qv_flow_variables.h"

// Flows are small graphs that the server defines, and that run on the device: they wait for events, formulas or time,
// and write their variables or the player's traits. The game sets some variables and reads the answer from another.
namespace lumora {

class RuntimeFlow;

// One model of a flow; a newer one gets another QVFlow. It is safe to keep, also beyond the SDK's end.
class QVFlow {
 public:
  int64_t Id() const;
  const std::string& Name() const;
  std::vector<std::string> Tags() const;  // their keys
  FlowStateEnum State() const;

  // These two need an active flow; else they log an error and answer nothing.
  std::optional<QVFlowNode> CurrentNode() const;
  QVFlowVariables Variables();

  FlowActivationResult Activate(bool ignoreTargetFormula);
  FlowActivationResult Reactivate(bool ignoreTargetFormula);  // from its start, also when it is active
  void Deactivate();

  // Their handlers run in the middle of the flow's step.
  Event<> OnBeforeStart;
  Event<const TerminationArgs&> OnTerminated;
  Event<const std::string&> OnVariableChanged;
  Event<const QVFlowNode&> OnNodeTransitedTo;

 private:
  friend class RuntimeFlow;
  explicit QVFlow(RuntimeFlow& runtimeData) : runtimeData(runtimeData) {}
  bool IsActiveFor(std::string_view complaint) const;

  RuntimeFlow& runtimeData;  // of which this is a part
  QVFlowVariables cachedVariables;
};

struct QVFlows {
  static std::vector<std::shared_ptr<QVFlow>> GetAvailableFlows();  // in every state
  static void DownloadRemoteUpdates();
  static bool ApplyLocalUpdates();  // whether any was downloaded; otherwise that waits for the next start

  // With the flow's id. They can be listened to before Init.
  static Event<int64_t, const TerminationArgs&>& OnFlowTerminatedDuringInit();
  static Event<int64_t>& OnFlowDownloaded();
};

}  // namespace lumora
