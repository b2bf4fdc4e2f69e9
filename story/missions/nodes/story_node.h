#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphs/graph_node.h"
#include "story/missions/story_service.h"

namespace lumora {

// Base of the story's nodes.
class BaseVarovUvazedeNode : public GraphNode {
 public:
  virtual void Validate() { Warnings.clear(); }  // then lists what an editor should warn of
  std::vector<std::string> Warnings;
};

// Of those that work with the story's service.
class StoryServiceNode : public BaseVarovUvazedeNode, public IStoryServiceInjectable {
 public:
  void InjectServices(const std::shared_ptr<IStoryService>& service) override { storyService = service; }

 protected:
  std::shared_ptr<IStoryService> storyService;  // null until a map plays
};

// Of those among them that only answer questions.
class BaseFunctionNode : public StoryServiceNode {};

// When a mission is broken off or played again, its nodes are asked to undo what they did, and to look at the map
// before their next run.
struct IResetable : Interface {
  virtual void ResetNode() = 0;
};
struct IValidable : Interface {
  virtual void ValidateNode() = 0;
};

// In which an editor shows the families of nodes.
namespace NodeColors {
inline constexpr std::string_view Choice = "2ca02c", NPC = "e377c2", Camera = "d62728", HUD = "bcbd22", Flow = "7f7f7f",
                                  Mission = "1f77b4", Behavior = "17becf", Map = "ff7f0e";
}

}  // namespace lumora
