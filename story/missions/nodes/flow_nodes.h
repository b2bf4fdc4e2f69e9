#pragma once
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "base/event.h"
#include "story/missions/entities.h"
#include "story/missions/nodes/story_node.h"

// Where the story's flows begin, join and end.
namespace lumora {

class MissionCommonModel;

class EventStartNode : public BaseVarovUvazedeNode {
 public:
  void Start();  // logs an error when that leads nowhere
  bool HasConnections() const { return outFlowStart.IsConnected(); }

 private:
  void RegisterPorts(Ports& ports) override { ports.Out("Start", outFlowStart); }

  FlowOutput outFlowStart;
};

// Goes on at "All Complete" when the flow has come through each of its inputs; once, until it is reset.
class WaitAllNode : public BaseVarovUvazedeNode, public IResetable {
 public:
  void Describe(Fields& fields) override { fields("inputDefinitions", inputDefinitions); }
  void ResetNode() override { arrived.clear(); }

  std::vector<DynamicPortDefinition> inputDefinitions;

 private:
  void RegisterPorts(Ports& ports) override;

  FlowOutput allComplete;
  std::set<std::string> arrived;
};

// Where a mission ends: played, at "In On Complete", or passed as completed before, at "In On Skipped".
class MissionCompleteNode : public BaseVarovUvazedeNode {
 public:
  // Of a played one, before the flow goes on. The model is null when nothing is connected to "mission_model".
  Event<const std::shared_ptr<MissionCommonModel>&, MissionCompleteNode&> OnMissionFinished;

 private:
  void RegisterPorts(Ports& ports) override;

  ValueInput<std::shared_ptr<MissionCommonModel>> missionModel;
  FlowOutput onExitMission;
};

// In its next update after the flow has come, asks for its scene unless that is loaded.
class StoryEndNode : public BaseVarovUvazedeNode {
 public:
  std::string RequiredScene() const { return scene().name; }
  bool HasConnections() const { return IsInputConnected("In"); }

  bool IsNodeActive = false;
  Event<const std::string& /*scene*/> RequestSceneLoading;

 private:
  void RegisterPorts(Ports& ports) override;
  void Update() override;

  ValueInput<ProjectSceneName> scene;
};

}  // namespace lumora
