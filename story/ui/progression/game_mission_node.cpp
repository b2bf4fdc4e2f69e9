#include "story/ui/progression/game_mission_node.h"

#include <utility>

#include "engine/objects/world.h"

namespace lumora {

void MissionNodeBrackwater::RegisterPorts(Ports& ports) {
  concrete.Register(ports);
  ports.In("Trigger Map Object", mapObject);
  ports.In("Repeatable Mission", repeatableMission);
  ports.In("Trigger Map Object Bubble", bubble);
  ports.In("Locked Animation", lockedAnimation);
  ports.In("Available Unaffordable Animation", unaffordableAnimation);
  ports.In("Available Animation", availableAnimation);
  ports.In("Complete Animation", completeAnimation);
  MissionBaseNode::RegisterPorts(ports);
}

void MissionNodeBrackwater::SetupSubModels(MissionCommonModel& model) {
  model.AddSubModel(MissionModelBrackwater{});
  model.AddSubModel(concrete.Read());
  model.AddSubModel(MissionMapObjectModel{mapObject(), bubble().Template, lockedAnimation().AnimationNumber,
                                          unaffordableAnimation().AnimationNumber, availableAnimation().AnimationNumber,
                                          completeAnimation().AnimationNumber});
  model.AddSubModel(repeatableMission());
}

void MissionNodeBrackwater::OnStateChanged() {
  isRepeatable = CommonModel()->GetSubModel<RepeatableMissionModel>()->IsRepeatable() && !preStarted &&
                 !isMissionActive && wasEverAvailable;
  if (isRepeatable) UpdateRepeatableTimers();
}

void MissionNodeBrackwater::UpdateRepeatableTimers() {
  const RepeatableMissionModel& repeats = *CommonModel()->GetSubModel<RepeatableMissionModel>();
  const double now = GetWorld().clock.real;
  const auto sinceRefresh = std::chrono::duration<double>(now - currentTimeSeconds);
  const double sinceAvailable =
      repeats.SinceAvailable(currentTime.ToUtc() + std::chrono::duration_cast<TimeSpan>(sinceRefresh),
                             firstAvailableTime, completedTimes < 1 ? nullptr : &lastCompleteTime);
  availableCompleteTime = now - sinceAvailable + repeats.AvailableDuration;
  cooldownCompleteTime = availableCompleteTime + repeats.Cooldown;
}

void MissionNodeBrackwater::StopRepeating() {
  startWasCalled = false;
  if (isRepeatable && std::exchange(isNodeExecuting, false)) NotifyOnNodeExit(NodeExitContext::Custom);
}

void MissionNodeBrackwater::Update() {
  MissionBaseNode::Update();
  if (!isRepeatable || !startWasCalled) return;
  const double now = GetWorld().clock.real;
  if (now >= cooldownCompleteTime) UpdateRepeatableTimers();
  const bool isOpen = now < availableCompleteTime;
  if (isOpen == isNodeExecuting) return;
  isNodeExecuting = isOpen;
  if (!isOpen) return NotifyOnNodeExit(NodeExitContext::Custom);
  if (IsManual()) SetWaitForManualStart();
  NotifyOnNodeEnter(NodeEnterContext::Custom);
}

}  // namespace lumora
