/*
 * Implements the nodes that begin a flow, join several, end a mission and end the story. Two of
 * them keep state between calls: WaitAllNode the inputs that have arrived, StoryEndNode a flag
 * that its next update uses up.
 */
#include "story/missions/nodes/flow_nodes.h"

#include "base/zembla_logger.h"
#include "engine/objects/world.h"

namespace lumora {

void EventStartNode::Start() {
  if (!outFlowStart.Exists()) return ZemblaLogger::LogError("You call EventStartNode before it's graph was validated.");
  if (!HasConnections())
    return ZemblaLogger::LogError(
        "You call EventStartNode before it's graph was validated, or event node is not connected");
  outFlowStart.Call();
}

void WaitAllNode::RegisterPorts(Ports& ports) {
  ResetNode();
  ports.Out("All Complete", allComplete);
  for (const DynamicPortDefinition& input : inputDefinitions) {
    ports.In(input.PortId(), [this, id = input.PortId()] {
      // A repeated arrival does not count: with inputs A and B, the order A, A, B goes on once, at
      // B. Further arrivals do nothing until ResetNode empties the set.
      if (arrived.insert(id).second && arrived.size() == inputDefinitions.size()) allComplete.Call();
    });
  }
}

void MissionCompleteNode::RegisterPorts(Ports& ports) {
  ports.LinkedIn("mission_model", missionModel);
  ports.Out("On Exit Mission", onExitMission);
  ports.In("In On Complete", [this] {
    OnMissionFinished.Fire(missionModel(), *this);
    onExitMission.Call();
  });
  ports.In("In On Skipped", [this] { onExitMission.Call(); });
}

void StoryEndNode::RegisterPorts(Ports& ports) {
  ports.In("Scene", scene);
  ports.In("In", [this] { IsNodeActive = true; });
}

void StoryEndNode::Update() {
  // Reading the flag also clears it, so one arrival leads to at most one request.
  if (!std::exchange(IsNodeActive, false)) return;
  const std::string name = RequiredScene();
  if (!name.empty() && !GetWorld().FindScene(name)) RequestSceneLoading.Fire(name);
}

}  // namespace lumora
