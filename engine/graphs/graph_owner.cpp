/*
 * Ties the life of a graph to that of a component. SetGraph() copies the asset's pattern, Start()
 * and Update() set it running and drive it, and Finish() or Destroyed() ends the run by clearing
 * the running flag.
 */
#include "engine/graphs/graph_owner.h"

#include <stdexcept>

#include "base/log.h"
#include "engine/graphs/graph_asset.h"

namespace lumora {

void GraphOwner::SetGraph(const GraphAsset& asset) {
  if (graph) throw std::logic_error("The owner has the graph " + graph->Name() + " already");
  graph = std::make_unique<Graph>(GetWorld(), asset.Pattern().Name());
  graph->owner = this;
  graph->CopyFrom(asset.Pattern());
  if (hasStarted) StartGraph();
}

Graph& GraphOwner::GetGraph() const {
  if (!graph) throw std::logic_error("The owner has no graph");
  return *graph;
}

void GraphOwner::WhenStarted(std::function<void()> work) {
  if (hasStarted) return work();
  waiting.push_back(std::move(work));
}

void GraphOwner::StartGraph() {
  if (!graph || graph->IsRunning() || isDestroyed) return;
  graph->state.isRunning = true;
  ++graph->state.run;
}

void GraphOwner::Finish(bool success) {
  if (!IsRunning()) return;
  // Cleared, and the routines stopped, before the event: a listener may start the next run at
  // once, whose routines must stay.
  graph->state.isRunning = false;
  StopRoutines();
  finished.Fire(success);
}

void GraphOwner::Start() {
  hasStarted = true;
  StartGraph();
  // The list is moved out first; work asked for meanwhile runs at once, since hasStarted is set.
  for (const auto& work : std::exchange(waiting, {}))
    if (!isDestroyed) log::Guarded(work);
}

void GraphOwner::Update() {
  if (graph) graph->Update();
}

// The nodes' memory stays as long as that of the component: until the frame is over.
void GraphOwner::Destroyed() {
  isDestroyed = true;
  if (!graph) return;
  graph->state.isRunning = false;
  graph->MarkDestroyed();
}

}  // namespace lumora
