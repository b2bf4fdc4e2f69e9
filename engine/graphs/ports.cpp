#include "engine/graphs/ports.h"

#include <algorithm>
#include <stdexcept>

#include "base/log.h"
#include "engine/graphs/graph.h"

namespace lumora {

// One step along a connection, while it is on the call stack.
class Graph::Step {
 public:
  explicit Step(const GraphNode& from) : state(from.GetGraph().root->state) {
    if (++state.depth <= DeepestFlow) return;
    state.isCutOff = true;
    log::Error("The graph " + from.GetGraph().Name() + " goes round without an end at the node \"" + from.Id() + '"');
  }
  ~Step() {
    if (--state.depth == 0) state.isCutOff = false;
  }
  // Once a loop was found nothing goes on until the stack is empty: a loop that forks would begin again at every level.
  bool IsAllowed() const { return !state.isCutOff; }

 private:
  static constexpr int DeepestFlow = 1000;
  State& state;
};

void FlowOutput::Call() const {
  if (!node) return;
  const Graph& graph = node->GetGraph();
  const int run = graph.RunNumber();
  const Graph::Step step(*node);
  for (size_t i = 0; i < node->Outgoing().size() && step.IsAllowed() && graph.IsInRun(run); ++i)
    if (const PortConnection connection = node->Outgoing()[i]; connection.From().member == this) connection.To().run();
}

bool FlowOutput::Exists() const { return node && std::ranges::count(node->Outputs(), this, &Port::member) > 0; }

bool FlowOutput::IsConnected() const {
  return node && std::ranges::any_of(node->Outgoing(), [this](const auto& out) { return out.From().member == this; });
}

bool detail::PullInput(const GraphNode& node, const void* stored, void* into) {
  for (const PortConnection& connection : node.Incoming()) {
    if (connection.To().member != stored) continue;
    const Graph::Step step(node);
    if (step.IsAllowed()) connection.From().give(into);
    return step.IsAllowed();
  }
  return false;
}

void Ports::In(std::string id, std::function<void()> run) {
  Add(node.inputs, {.id = std::move(id), .isFlow = true, .run = std::move(run)});
}

void Ports::Out(std::string id, FlowOutput& output) {
  output.node = &node;
  Add(node.outputs, {.id = std::move(id), .isFlow = true, .member = &output});
}

void Ports::In(std::string id, const PortType* type, void* stored) {
  Add(node.inputs, {.id = std::move(id), .type = type, .member = stored});
}

void Ports::Out(std::string id, const PortType* type, std::function<void(void*)> give) {
  Add(node.outputs, {.id = std::move(id), .type = type, .give = std::move(give)});
}

void Ports::Add(std::vector<Port>& ports, Port port) {
  if (std::ranges::count(ports, port.id, &Port::id))
    throw std::invalid_argument("the port \"" + port.id + "\" is there twice");
  ports.push_back(std::move(port));
}

const Port& PortConnection::From() const { return source->Outputs()[output]; }
const Port& PortConnection::To() const { return target->Inputs()[input]; }

}  // namespace lumora
