/*
 * Builds graphs of nodes, copies them from patterns and updates them. A node is made, prepared and
 * only then kept, which registers its ports; connections refer to ports by their place and so
 * depend on that order. Connect() checks what it is given, while Link() just records it. Copies of
 * macros are graphs of their own that share the root, and with it the state of the run.
 */
#include "engine/graphs/graph.h"

#include <algorithm>
#include <stdexcept>

#include "base/log.h"
#include "engine/graphs/graph_asset.h"
#include "engine/graphs/macro.h"

namespace lumora {
namespace {

std::string WhatItCarries(const Port& port) {
  return port.isFlow ? "a flow" : port.type ? "a value of the type " + TypeName(port.type->info) : "a value";
}

bool PortsFit(const Port& from, const Port& to) {
  if (from.isFlow || to.isFlow) return from.isFlow && to.isFlow;
  // A value port without a type fits any that has one and takes that type over in Link(). Two
  // without types do not fit, as neither could give one.
  return from.type && to.type ? from.type->info == to.type->info : from.type || to.type;
}

}  // namespace

// Returns an index rather than a pointer, which is what PortConnection holds.
size_t FindPort(const std::vector<Port>& ports, std::string_view id, const GraphNode& node, std::string_view kind) {
  if (const auto found = std::ranges::find(ports, id, &Port::id); found != ports.end()) return found - ports.begin();
  std::string known;
  for (const Port& port : ports) known += (known.empty() ? "; expected one of: " : ", ") + port.id;
  throw std::invalid_argument(std::string(node.Class().shortName) + " has no " + std::string(kind) + " \"" +
                              std::string(id) + '"' + known);
}

Graph::Graph(World& world, std::string name) : world(world), name(std::move(name)) {}
Graph::~Graph() = default;

Graph* Graph::Parent() const { return host ? &host->GetGraph() : nullptr; }

GraphNode* Graph::Find(std::string_view id) const {
  const auto found = std::ranges::find(nodes, id, &GraphNode::Id);
  return found == nodes.end() ? nullptr : found->get();
}

GraphNode& Graph::Add(const ClassInfo& info, const std::function<void(GraphNode&)>& prepare) {
  std::unique_ptr<GraphNode> made = Make(info);
  if (!made) throw std::invalid_argument(info.fullName + " is not a class of nodes");
  // Settings come before Keep(), because that registers the ports. When anything throws up to
  // here, the node is dropped and the graph stays as it was.
  if (prepare) prepare(*made);
  made->OnCreate();
  GraphNode& node = Keep(std::move(made));
  CopyMacroOf(node);
  // Fired last, so listeners find the node in its graph, with its ports and its macro's copy.
  nodeAdded.Fire(node);
  return node;
}

void Graph::Connect(GraphNode& source, std::string_view output, GraphNode& target, std::string_view input) {
  if (source.graph != this || target.graph != this) throw std::invalid_argument("the nodes are in different graphs");
  const PortConnection connection{&source, &target, FindPort(source.outputs, output, source, "output"),
                                  FindPort(target.inputs, input, target, "input")};
  const Port &from = connection.From(), &to = connection.To();
  if (!PortsFit(from, to))
    throw std::invalid_argument('"' + from.id + "\" gives " + WhatItCarries(from) + ", but \"" + to.id + "\" takes " +
                                WhatItCarries(to));
  // A value input refuses any second source. A flow input refuses only the same output twice, so
  // that several flows can join there.
  for (const PortConnection& other : target.incoming)
    if (&other.To() == &to && (!to.isFlow || &other.From() == &from))
      throw std::invalid_argument('"' + to.id + "\" is connected to \"" + other.From().id + "\" already");
  Link(connection);
}

std::unique_ptr<GraphNode> Graph::Make(const ClassInfo& info) {
  std::unique_ptr<Described> made = info.make();
  // Ownership moves to the new pointer only after the cast succeeds; an object of another class is
  // still deleted by made.
  auto* node = dynamic_cast<GraphNode*>(made.get());
  if (!node) return nullptr;
  made.release();
  node->graph = this;
  node->info = &info;
  return std::unique_ptr<GraphNode>(node);
}

GraphNode& Graph::Keep(std::unique_ptr<GraphNode> node) {
  // Comes first, so that a node whose ports fail to register leaves no trace in the lists. The
  // place must then be taken before the node is appended, to equal its index.
  node->Register();
  node->place = nodes.size();
  updated.push_back(node.get());
  return *nodes.emplace_back(std::move(node));
}

// Needs an empty graph: nodes are added in the pattern's order, so the place of an original also
// finds its copy when connections are copied.
void Graph::CopyFrom(const Graph& pattern) {
  for (const auto& original : pattern.nodes) {
    std::unique_ptr<GraphNode> made = Make(*original->info);
    made->id = original->id;
    made->line = original->line;
    made->info->layout().Copy(static_cast<Described*>(made.get()), static_cast<Described*>(original.get()), {});
    GraphNode& node = Keep(std::move(made));
    // Values set at the inputs are not part of the layout and are copied one by one. The ports
    // match by index because both nodes registered with the same settings.
    for (size_t i = 0; i < node.inputs.size(); ++i)
      if (const Port& input = node.inputs[i]; input.type)
        input.type->assign(input.member, original->inputs.at(i).member);
    CopyMacroOf(node);
  }
  // These connections passed Connect() when the pattern was built, so linking them is enough.
  for (const PortConnection& original : pattern.connections)
    Link({nodes[original.source->place].get(), nodes[original.target->place].get(), original.output, original.input});
}

void Graph::CopyMacroOf(GraphNode& node) {
  auto* user = dynamic_cast<MacroNode*>(&node);
  if (!user || !user->macro) return;
  user->nested = std::make_unique<Graph>(world, user->macro->Pattern().name);
  // Root and host are set before copying, since CopyFrom() comes back here for macros inside this
  // one and hands the root on.
  user->nested->root = root;
  user->nested->host = user;
  user->nested->CopyFrom(user->macro->Pattern());
}

void Graph::Link(const PortConnection& connection) {
  Port &from = connection.source->outputs[connection.output], &to = connection.target->inputs[connection.input];
  // The type taken over stays with the port, so a later connection to it must match that type.
  if (!from.type) from.type = to.type;
  if (!to.type) to.type = from.type;
  connections.push_back(connection);
  connection.source->outgoing.push_back(connection);
  connection.target->incoming.push_back(connection);
}

// Registers the ports of a node again, for when they have changed. Places may shift, so all
// connections are remembered by the ids of their ports, cleared, and made anew in the same order.
void Graph::GatherPorts(GraphNode& node) {
  struct Named {
    GraphNode &source, &target;
    std::string output, input;
  };
  std::vector<Named> before;
  for (const PortConnection& connection : std::exchange(connections, {}))
    before.push_back({*connection.source, *connection.target, connection.From().id, connection.To().id});
  for (const auto& each : nodes) {
    each->incoming.clear();
    each->outgoing.clear();
  }
  node.Register();
  for (const Named& connection : before) {
    // Connections that no longer find their port, or no longer fit its type, are dropped; the rest
    // are still restored.
    try {
      Connect(connection.source, connection.output, connection.target, connection.input);
    } catch (const std::invalid_argument&) {
      // Its port is gone.
    }
  }
}

void Graph::Update() {
  const int run = RunNumber();
  // Goes by index because a node may add others while it updates, which can move the vector's
  // storage; those added are reached in the same pass. The loop ends as soon as this run does.
  for (size_t i = 0; i < updated.size() && IsInRun(run); ++i) log::Guarded([&] { updated[i]->Update(); });
  // Every node starts in this list and leaves it once marked as having no update. Removing only
  // after the loop keeps the indices valid.
  std::erase_if(updated, [](const GraphNode* node) { return node->hasNoUpdate; });
}

void Graph::MarkDestroyed() {
  for (const auto& node : nodes) {
    node->MarkDestroyed();
    // Nodes in the copy of a macro belong to its nested graph, so they are reached only through
    // here.
    if (const auto* macro = dynamic_cast<MacroNode*>(node.get()); macro && macro->nested)
      macro->nested->MarkDestroyed();
  }
}

}  // namespace lumora
