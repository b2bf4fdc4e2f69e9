#pragma once
#include <memory>
#include <string>

#include "base/date_time.h"
#include "base/event.h"
#include "story/missions/mission_models.h"
#include "story/missions/nodes/story_node.h"

namespace lumora {

// Where a mission begins. The flow enters at "In", and leaves at "Start" in the first update in which nobody holds it;
// a completed mission is passed at once, through "Skip If Completed". When a mission may start, and that it is
// completed, is for the node managers to say.
class MissionBaseNode : public BaseVarovUvazedeNode {
 public:
  enum class NodeEnterContext {
    Flow,
    FlowSkipped,
    Custom  // for a derived node's own reasons
  };
  using NodeExitContext = NodeEnterContext;
  using Model = std::shared_ptr<MissionCommonModel>;

  std::string UniqueId() const { return uniqueId(); }
  std::string Title() const { return title(); }
  std::string Description() const { return description(); }
  const Model& CommonModel();  // made of what the ports give when it is first asked for

  // --- the flow
  void Start();  // as through "In"
  void SetWaitForManualStart() { isWaitingForManualStart = true; }
  void ExecuteMissionBody() { isWaitingForManualStart = false; }
  bool IsWaitingForManualStart() const { return isWaitingForManualStart; }
  void StopExecuting() { isNodeExecuting = false; }
  void SetCompleted() { isCompleted = true; }
  void SetUnCompleted() { isCompleted = false; }
  bool IsCompleted() const { return isCompleted; }

  // Entering is when a mission becomes available, and leaving with the flow when it starts.
  Event<const Model&, MissionBaseNode&, NodeEnterContext> OnNodeEnter, OnNodeExit;
  Event<const Model&, MissionBaseNode&> OnNodeInterrupt;

  // --- what the managers know, for derived nodes to act on
  void SetAvailableState(bool wasEverAvailable, DateTime firstAvailableTime, DateTime currentTime);
  void SetCompleteState(int completedTimes, DateTime lastCompleteTime);
  void SetMissionActiveState(bool active);
  void SetPreStartedState(bool on);  // it is paid for, and about to start

 protected:
  void RegisterPorts(Ports& ports) override;
  void OnCreate() override;
  void Update() override;
  virtual void SetupSubModels(MissionCommonModel& model) = 0;
  virtual void OnStateChanged() {}

  void NotifyOnNodeEnter(NodeEnterContext context) { OnNodeEnter.Fire(CommonModel(), *this, context); }
  void NotifyOnNodeExit(NodeExitContext context) { OnNodeExit.Fire(CommonModel(), *this, context); }

  bool isNodeExecuting = false;  // entered, and not yet left
  bool startWasCalled = false, wasEverAvailable = false, isMissionActive = false, preStarted = false;
  DateTime firstAvailableTime, lastCompleteTime, currentTime;
  double currentTimeSeconds = 0;  // of the world's clock, when it was currentTime
  int completedTimes = 0;

 private:
  bool IsAnswer() const;

  FlowOutput start, skipIfCompleted;
  ValueInput<std::string> uniqueId, title, description;
  Model missionCommonModel;
  bool isCompleted = false, isWaitingForManualStart = false;
};

// A mission with a map, whose body are other missions.
class ChapterNode : public MissionBaseNode {
  void RegisterPorts(Ports& ports) override;
  void SetupSubModels(MissionCommonModel& model) override;

  ValueInput<ProjectSceneName> requiredScene;
  ValueInput<std::shared_ptr<Sprite>> sprite, zudaderBackground;
};

// The ports of a mission that has a type, a cost and music.
class ConcreteMissionPorts {
 public:
  void Register(Ports& ports);
  bool IsManual() const { return missionType() == MissionType::ManualActivation; }
  MissionConcreteModel Read() const { return {resources(), missionType(), defaultMusic(), defaultAmbientSound()}; }

 private:
  ValueInput<MissionType> missionType;
  ValueInput<std::shared_ptr<ResourcePackModel>> resources;
  ValueInput<std::string> defaultMusic, defaultAmbientSound;
};

// The plain kind of mission. Unused in this game.
class MissionNodeOndrelle : public MissionBaseNode {
 public:
  bool IsManual() const { return concrete.IsManual(); }
  std::string RequiredScene() const { return requiredScene().name; }

 private:
  void RegisterPorts(Ports& ports) override;
  void SetupSubModels(MissionCommonModel& model) override;

  ConcreteMissionPorts concrete;
  ValueInput<bool> countProgress = true;
  ValueInput<ProjectSceneName> requiredScene;
  ValueInput<std::shared_ptr<Sprite>> sprite;
};

}  // namespace lumora
