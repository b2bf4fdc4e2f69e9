#pragma once
#include <memory>
#include <string>

#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "story/missions/entities.h"
#include "story/missions/node_manager.h"
#include "story/missions/nodes/story_node.h"

namespace lumora {

// Gives a mission its reward, from a group of a region, and goes on when that has reached the HUD.
class MissionRewardNode final : public BaseVarovUvazedeNode, public IResetable {
 public:
  void Inject(Injector& needs) override { needs(animationFlowManager); }
  void SetMissionId(std::string id) { missionId = std::move(id); }
  void ResetNode() override { animationFlowManager->Reset(); }

 private:
  void RegisterPorts(Ports& ports) override;
  void Grant();

  std::shared_ptr<IMissionRewardsFlowManager> animationFlowManager;
  std::string missionId;
  ValueInput<std::string> region, group;
  ValueInput<bool> useGeneralReward;
  ValueInput<MapObjectPathEntity> mapObject;
  FlowOutput out;
};

// Tells each of them which mission it belongs to.
class MissionRewardNodeManager : public INodeManager {
 public:
  void ProcessNode(GraphNode& node) override;
};

}  // namespace lumora
