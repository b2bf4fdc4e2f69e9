#pragma once
#include <memory>

#include "story/missions/nodes/story_node.h"

// How the story has the player make the figure that walks on its maps.
namespace lumora {

struct ICustomizationFlowManager;

class CustomizationNode : public BaseVarovUvazedeNode {
 public:
  void Inject(Injector& needs) override;

 protected:
  std::shared_ptr<ICustomizationFlowManager> flowManager;
};

// Goes on when the screen has closed, whether or not the player has confirmed.
class StartCharacterCustomization final : public CustomizationNode {
  void RegisterPorts(Ports& ports) override;
  FlowOutput completed;
};

class PlayerHasCompletedCustomization final : public CustomizationNode {
  void RegisterPorts(Ports& ports) override;
};

}  // namespace lumora
