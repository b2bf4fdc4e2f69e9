#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "base/event.h"
#include "engine/graphs/graph.h"
#include "engine/objects/object.h"

namespace lumora {

class GraphAsset;

// Runs its own copy of a graph, from its start as a component until the graph finishes. Only meanwhile are nodes
// updated and flows passed on; where a flow begins is up to the nodes. Any of them may finish the graph, start it again
// or destroy the owner in the middle of a call: what was left of that run is then dropped.
class GraphOwner : public Component {
 public:
  // Once. Throws std::logic_error the second time, and so does GetGraph() before the first.
  void SetGraph(const GraphAsset& asset);
  Graph& GetGraph() const;

  bool HasStarted() const { return hasStarted; }  // as a component
  void WhenStarted(std::function<void()> work);   // at once, when it has

  // Nodes keep their state from one run to the next. Finishing ends all routines of this component.
  void StartGraph();
  void Finish(bool success = true);
  bool IsRunning() const { return graph && graph->IsRunning(); }
  Event<bool /*success*/> finished;  // not when the owner is destroyed

  void Start() override;
  void Update() override;
  void Destroyed() override;

 private:
  std::unique_ptr<Graph> graph;
  bool hasStarted = false, isDestroyed = false;
  std::vector<std::function<void()>> waiting;
};

}  // namespace lumora
