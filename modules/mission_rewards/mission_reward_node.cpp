/*
 * Turns a step of a mission's graph into a reward: the ports say where it comes from, the flow
 * manager grants it under the mission's id, and `out` fires once the manager calls back.
 */
#include "modules/mission_rewards/mission_reward_node.h"

#include "story/missions/graph_queries.h"
#include "story/missions/nodes/mission_nodes.h"

namespace lumora {

void MissionRewardNode::RegisterPorts(Ports& ports) {
  ports.In("region_id", region);
  ports.In("group_id", group);
  ports.In("use_general_reward", useGeneralReward);
  ports.In("map_object_for_fountain", mapObject);
  ports.Out("out", out);
  ports.In("in", [this] { Grant(); });
}

void MissionRewardNode::Grant() {
  MissionBaseNode* const mission = VarovUvazedeNavigationUtil::GetCurrentMission(GetGraph());
  const auto* const repeats = mission ? mission->CommonModel()->GetSubModel<RepeatableMissionModel>() : nullptr;
  // Where no mission id was set, the node's own id names the reward; without a current mission it
  // counts as not repeatable.
  animationFlowManager->GrantRewardAndStartCanvasFlow(
      {missionId.empty() ? Id() : missionId, mapObject().MapObjectId, region(), group(), useGeneralReward(),
       repeats && repeats->IsRepeatable()},
      [this] { out.Call(); });
}

void MissionRewardNodeManager::ProcessNode(GraphNode& node) {
  auto* const reward = dynamic_cast<MissionRewardNode*>(&node);
  if (!reward) return;
  if (const auto* mission = node.GetGraph().First<MissionBaseNode>()) reward->SetMissionId(mission->UniqueId());
}

}  // namespace lumora
