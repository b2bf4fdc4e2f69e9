#include "engine/graphs/flow_nodes.h"

#include "engine/graphs/graph_owner.h"

namespace lumora {

void BranchNode::RegisterPorts(Ports& ports) {
  ports.In("In", [this] { (condition() ? whenTrue : whenFalse).Call(); });
  ports.In("Condition", condition);
  ports.Out("True", whenTrue);
  ports.Out("False", whenFalse);
}

void FinishNode::RegisterPorts(Ports& ports) {
  ports.In("In", [this] { GetGraph().Owner()->Finish(success()); });
  ports.In("Success", success);
}

}  // namespace lumora
