#pragma once
#include <memory>

#include "base/interface.h"

namespace lumora {

class GraphNode;
struct IStoryService;

// Where a game brings in its own rules for missions: it binds these in the story's container, and they hear of
// everything in the order of their bindings. Each takes the nodes of its kind and ignores the others.
struct INodeManager : Interface {
  // Every node when the progress is loaded, once it knows whether it is completed; and each that is added later.
  virtual void ProcessNode(GraphNode&) {}
  virtual void OnProgressRestored() {}  // after all nodes, before the story starts
  // Whenever a map begins to play.
  virtual void OnServicesInjected(const std::shared_ptr<IStoryService>&) {}
  virtual void OnReloadCurrentVarovUvazedeScene() {}  // the player comes back from a level
  virtual void OnProgressReloaded() {}                // forget all nodes: they will be processed again
  virtual void SetSuspendedState(bool /*isSuspended*/) {}
};

}  // namespace lumora
