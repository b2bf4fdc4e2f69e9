/*
 * Takes the flow through a mission's start. Start either passes a completed mission on at once or
 * marks the node as executing, and Update later lets the flow out, unless a manual start is
 * awaited. Listeners to the enter and exit events get the common model, which is built once from
 * the ports and from what the derived node adds in SetupSubModels. The Set...State methods only
 * store what they are told and then call OnStateChanged.
 */
#include "story/missions/nodes/mission_nodes.h"

#include "base/guid.h"
#include "engine/draw/texture.h"
#include "engine/objects/world.h"
#include "story/missions/graph_queries.h"

namespace lumora {

void MissionBaseNode::RegisterPorts(Ports& ports) {
  ports.Out("Start", start);
  ports.Out("Skip If Completed", skipIfCompleted);
  ports.In("Unique ID", uniqueId);
  ports.In("Title", title);
  ports.In("Description", description);
  ports.Out("mission_model", [this] { return CommonModel(); });
  ports.In("In", [this] { Start(); });
}

// Gives a newly created node an id of its own, stored as the port's value.
void MissionBaseNode::OnCreate() { uniqueId.stored = Guid::New().Text(); }

const MissionBaseNode::Model& MissionBaseNode::CommonModel() {
  // Built once and then kept, so a port value that changes afterwards no longer reaches the model.
  if (!missionCommonModel) {
    missionCommonModel = std::make_shared<MissionCommonModel>(UniqueId());
    missionCommonModel->Name = Title();
    missionCommonModel->Description = Description();
    SetupSubModels(*missionCommonModel);
    if (IsAnswer()) missionCommonModel->AddSubModel(AnswerModel());
  }
  return missionCommonModel;
}

bool MissionBaseNode::IsAnswer() const {
  const Graph* const around = GetGraph().Parent();
  const auto* const mission = around ? VarovUvazedeNavigationUtil::GetCurrentMission(*around) : nullptr;
  // A chapter around this node does not make it an answer; only lying within another kind of
  // mission does.
  return mission && !dynamic_cast<const ChapterNode*>(mission);
}

void MissionBaseNode::Start() {
  startWasCalled = true;
  if (isCompleted) {
    NotifyOnNodeEnter(NodeEnterContext::FlowSkipped);
    skipIfCompleted.Call();
    NotifyOnNodeExit(NodeExitContext::FlowSkipped);
  } else {
    isNodeExecuting = true;
    // Raised before any update can let the flow out, so a listener still has time to call
    // SetWaitForManualStart and hold the mission.
    NotifyOnNodeEnter(NodeEnterContext::Flow);
  }
}

void MissionBaseNode::Update() {
  if (!isNodeExecuting || isWaitingForManualStart) return;
  NotifyOnNodeExit(NodeExitContext::Flow);
  // Cleared before the flow goes on: if that leads back to "In", Start sets it again, and clearing
  // it afterwards would lose that entry.
  isNodeExecuting = false;
  start.Call();
}

void MissionBaseNode::SetAvailableState(bool wasEver, DateTime firstTime, DateTime now) {
  wasEverAvailable = wasEver;
  firstAvailableTime = firstTime;
  currentTime = now;
  // Taken together with currentTime, so the time can be carried forward later: if the clock read
  // 100 here and reads 130 now, it is currentTime plus 30 seconds.
  currentTimeSeconds = GetWorld().clock.real;
  OnStateChanged();
}

void MissionBaseNode::SetCompleteState(int times, DateTime lastTime) {
  completedTimes = times;
  lastCompleteTime = lastTime;
  OnStateChanged();
}

void MissionBaseNode::SetMissionActiveState(bool active) {
  isMissionActive = active;
  // Becoming active or inactive also ends the pre-started state. OnStateChanged is called in
  // there, once, when both values are set.
  SetPreStartedState(false);
}

void MissionBaseNode::SetPreStartedState(bool on) {
  preStarted = on;
  OnStateChanged();
}

void ChapterNode::RegisterPorts(Ports& ports) {
  ports.In("Required Scene", requiredScene);
  ports.In("Sprite", sprite);
  ports.In("Zudader Background", zudaderBackground);
  MissionBaseNode::RegisterPorts(ports);
}

void ChapterNode::SetupSubModels(MissionCommonModel& model) {
  // The values follow the order of ChapterModel's fields; the last one, RequiredAssetBundle, is
  // not given and stays empty.
  model.AddSubModel(ChapterModel{sprite(), zudaderBackground(), requiredScene().name});
}

void ConcreteMissionPorts::Register(Ports& ports) {
  ports.In("Mission Type", missionType);
  ports.LinkedIn("Resources", resources);
  ports.In("Default Music", defaultMusic);
  ports.In("Default Ambient Sound", defaultAmbientSound);
}

void MissionNodeOndrelle::RegisterPorts(Ports& ports) {
  MissionBaseNode::RegisterPorts(ports);
  concrete.Register(ports);
  ports.In("Count Progress", countProgress);
  ports.In("Required Scene", requiredScene);
  ports.In("Sprite", sprite);
}

void MissionNodeOndrelle::SetupSubModels(MissionCommonModel& model) {
  // The two are of different types, so the model accepts both; a second one of either type would
  // be dropped.
  model.AddSubModel(MissionModelOndrelle{sprite(), countProgress()});
  model.AddSubModel(concrete.Read());
}

}  // namespace lumora
