/*
 * Passes a node's requests on to its graph, and rebuilds the node's ports from nothing in
 * Register().
 */
#include "engine/graphs/graph_node.h"

#include <algorithm>

#include "engine/graphs/graph.h"
#include "engine/graphs/graph_owner.h"

namespace lumora {

World& GraphNode::GetWorld() const { return graph->GetWorld(); }

bool GraphNode::IsInputConnected(std::string_view input) const {
  return std::ranges::any_of(incoming, [&](const PortConnection& connection) { return connection.To().id == input; });
}

Routines::Handle GraphNode::Run(std::function<Routine()> make) {
  // While the graph is not running, make is dropped uncalled and the handle is a default one.
  return graph->IsRunning() ? graph->Owner()->Run(std::move(make)) : Routines::Handle();
}

void GraphNode::GatherPorts() { graph->GatherPorts(*this); }

void GraphNode::Register() {
  inputs.clear();
  outputs.clear();
  Ports ports(*this);
  RegisterPorts(ports);
}

}  // namespace lumora
