/*
 * Connects the ports of the flow nodes to what they do: a flow entering at "In" picks a branch,
 * starts a wait or finishes the owner's run.
 */
#include "engine/graphs/flow_nodes.h"

#include "engine/graphs/graph_owner.h"

namespace lumora {

void BranchNode::RegisterPorts(Ports& ports) {
  // The condition is asked for anew whenever a flow enters.
  ports.In("In", [this] { (condition() ? whenTrue : whenFalse).Call(); });
  ports.In("Condition", condition);
  ports.Out("True", whenTrue);
  ports.Out("False", whenFalse);
}

void WaitNode::RegisterPorts(Ports& ports) {
  ports.In("In", [this] { Run([this] { return Wait(); }); });
  ports.In("Seconds", seconds);
  ports.Out("Out", out);
}

Routine WaitNode::Wait() {
  // The duration is read once, before the wait; later changes do not affect it.
  co_await Seconds(seconds());
  out.Call();
}

void FinishNode::RegisterPorts(Ports& ports) {
  ports.In("In", [this] { GetGraph().Owner()->Finish(success()); });
  ports.In("Success", success);
}

}  // namespace lumora
