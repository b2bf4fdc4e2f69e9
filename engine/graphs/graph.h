#pragma once
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/event.h"
#include "engine/graphs/graph_node.h"

// Flow graphs: logic that is content. graph_asset.h tells how one is written, graph_owner.h how it is run, graph_node.h
// how a class of nodes is made, and macro.h how one graph is used within another.
namespace lumora {

class GraphOwner;
class MacroNode;

// Nodes and their connections. Nodes come, but never go.
class Graph {
 public:
  Graph(World& world, std::string name);
  Graph(const Graph&) = delete;
  ~Graph();

  const std::string& Name() const { return name; }  // of its asset
  World& GetWorld() const { return world; }
  GraphOwner* Owner() const { return root->owner; }  // null for the pattern in an asset
  MacroNode* Host() const { return host; }           // the node that this copy of a macro belongs to
  Graph* Parent() const;                             // the graph of that node
  bool IsRunning() const { return root->state.isRunning; }

  // --- its own nodes, without those in its macros; null when there is none
  const std::vector<std::unique_ptr<GraphNode>>& Nodes() const { return nodes; }
  GraphNode* Find(std::string_view id) const;
  template <class T>
  T* First() const {
    for (const auto& node : nodes)
      if (T* found = dynamic_cast<T*>(node.get())) return found;
    return nullptr;
  }

  // --- building, also while it runs. `prepare` sets the node's settings, before it has ports.
  GraphNode& Add(const ClassInfo& info, const std::function<void(GraphNode&)>& prepare = {});
  template <class T>
  T& Add(const std::function<void(T&)>& prepare = {}) {
    return static_cast<T&>(Add(ClassInfo::Of<T>(), [&](GraphNode& node) {
      if (prepare) prepare(static_cast<T&>(node));
    }));
  }
  // Flows fork and join freely; a value input has one source. Throws std::invalid_argument with what is wrong.
  void Connect(GraphNode& source, std::string_view output, GraphNode& target, std::string_view input);

  Event<GraphNode&> nodeAdded;  // to this very graph, by Add()

 private:
  friend class FlowOutput;
  friend class GraphNode;
  friend class GraphOwner;
  friend class GraphReader;
  friend class MacroNode;
  friend bool detail::PullInput(const GraphNode&, const void*, void*);
  class Step;
  // Of the outermost graph, for all within it.
  struct State {
    bool isRunning = false, isCutOff = false;
    int run = 0, depth = 0;
  };

  // A run that has finished does not go on because the next has begun meanwhile.
  int RunNumber() const { return root->state.run; }
  bool IsInRun(int run) const { return IsRunning() && RunNumber() == run; }

  std::unique_ptr<GraphNode> Make(const ClassInfo& info);  // null when it is no class of nodes
  GraphNode& Keep(std::unique_ptr<GraphNode> node);
  void CopyFrom(const Graph& pattern);
  void CopyMacroOf(GraphNode& node);
  void Link(const PortConnection& connection);
  void GatherPorts(GraphNode& node);
  void Update();
  void MarkDestroyed();

  World& world;
  const std::string name;
  Graph* root = this;
  MacroNode* host = nullptr;
  GraphOwner* owner = nullptr;
  State state;
  std::vector<std::unique_ptr<GraphNode>> nodes;
  std::vector<GraphNode*> updated;  // in each frame: of thousands, few have something to do there
  std::vector<PortConnection> connections;
};

// The place of the port with this id. Throws std::invalid_argument, which lists those that there are.
size_t FindPort(const std::vector<Port>& ports, std::string_view id, const GraphNode& node, std::string_view kind);

}  // namespace lumora
