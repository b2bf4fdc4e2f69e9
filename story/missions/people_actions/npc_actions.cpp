#include "story/missions/people_actions/npc_actions.h"

#include <cmath>

#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "story/map/people/npc_view.h"
#include "story/missions/people_actions/npc_presence.h"

namespace lumora {

// --- a walk

void MoveNpcActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("position", position);
  ports.In("npc_name", NpcName);
  ports.In("multiplicator", Multiplicator);
  ports.In("move_animation", moveAnimation);
}

std::shared_ptr<BaseExecutor> MoveNpcActionNode::GetConcreteExecutor(float delay) {
  MoveNpcActionModel model;
  model.NPCName = NpcName();
  model.Position = position();
  model.Multiplicator = Multiplicator();
  model.MovementNumber = moveAnimation();
  model.IsInstant = isInstant();
  return Make<MoveNpcExecutor>(model, delay);
}

void MoveNpcExecutor::Execute() {
  npc = GetNpcByName(actionModel.NPCName);
  if (!npc) return ExecutorOf::OnComplete();
  // Even so the person may be seated here, or about to walk away.
  if (IsAtPosition()) {
    npc->Halt();
    return OnComplete();
  }
  listening.push_back(npc->Body().OnDestroy.On([this] { OnCancel(); }));
  listening.push_back(npc->Body().OnMoveToComplete.On([this] { OnComplete(); }));
  listening.push_back(npc->Body().OnPositionUpdate.On([this](Vec3) {
    if (npc->IsMoving()) return;
    listening.clear();  // the person was put somewhere else, and that place is the one to be saved
    OnCancel();
  }));
  npc->ExecuteMoveToAction(actionModel.Position, triggeredBy == TriggeredBy::InputBehavior,
                           actionModel.Multiplicator > 0 ? actionModel.Multiplicator : 1, actionModel.MovementNumber);
}

bool MoveNpcExecutor::IsAtPosition() const {
  return CheckPosition(npc->Owner().Position(), Vec3(actionModel.Position));
}

void MoveNpcExecutor::CheckOnComplete() {
  if (GetActionState() != ActionState::InProgress) return;
  if (!IsPresent(npc)) return OnCancel();
  if (actionModel.IsInstant) return ExecutorOf::OnComplete();
  if (!npc->IsMoving()) OnComplete();
}

void MoveNpcExecutor::OnComplete() {
  if (IsPresent(npc)) {
    if (npc->IsMoving() && !IsAtPosition()) return;
    SaveNpcPlace(*storyService, *npc, actionModel.Position, SavedGesture::Clear);
  }
  listening.clear();
  ExecutorOf::OnComplete();
}

// --- a turn

void RotateNpcActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("npc", npc);
  ports.In("look_at", lookAt);
  ports.In("rotation_mode", rotationMode);
  ports.In("rotation_speed", rotationSpeed);
  ports.In("duration", duration);
  ports.In("remap_curve", remapCurve);
}

std::shared_ptr<BaseExecutor> RotateNpcActionNode::GetConcreteExecutor(float delay) {
  RotateNpcActionModel model;
  model.NPCName = npc();
  model.Orientation.Point = lookAt();
  model.Turn = {rotationMode(), duration(), rotationSpeed(), remapCurve()};
  return Make<RotateNpcExecutor>(model, delay);
}

void RotateNpcExecutor::Execute() {
  npcView = GetNpcByName(actionModel.NPCName);
  if (npcView) npcView->LookAt(actionModel.Orientation.Point, actionModel.Turn);
}

void RotateNpcExecutor::CheckOnComplete() {
  if (!IsPresent(npcView)) return OnCancel();
  if (!npcView->IsRotating()) OnComplete();
}

void RotateNpcExecutor::OnComplete() {
  if (IsPresent(npcView))
    SaveNpcPlace(*storyService, *npcView, npcView->GetCurrentCellPositonInterpolated().XY(), SavedGesture::Clear);
  ExecutorOf::OnComplete();
}

// --- another place

void SetNpcActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("npc_name", npcName);
  ports.In("position", position);
  ports.In("look_at", lookAt);
  if (!activeFloorLevel) ports.In("flor", floor);
}

std::shared_ptr<BaseExecutor> SetNpcActionNode::GetConcreteExecutor(float delay) {
  SetNpcActionModel model;
  model.NPCName = npcName();
  model.Position = position();
  model.PointAt = lookAt();
  model.ActiveFloorLevel = activeFloorLevel;
  model.FloorLevel = floor();
  return Make<SetNpcExecutor>(model, delay);
}

void SetNpcExecutor::Execute() {
  NpcView* npc = GetNpcByName(actionModel.NPCName);
  if (!npc) return;
  const FloorLevel floor = actionModel.ActiveFloorLevel ? npc->model.floorLevel : actionModel.FloorLevel;
  npc->Halt();
  npc->TeleportToPosition(actionModel.Position, floor);
  npc->LookAt(actionModel.PointAt, true);
  SaveNpcPlace(*storyService, *npc, actionModel.Position, SavedGesture::Clear);
}

// --- coming

void SpawnNpcActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("npc_name", npcName);
  ports.In("spawn_position", spawnPosition);
  ports.In("orientation_position", orientationPosition);
  ports.In("flor", floor);
  ports.In("use_orientation", useOrientation);
  ports.In("instant_orientation", instantOrientation);
  ports.Out("NPC Name", [this] { return npcName(); });
}

std::shared_ptr<BaseExecutor> SpawnNpcActionNode::GetConcreteExecutor(float delay) {
  const Vec2 point = orientationPosition(), cell{std::trunc(point.x), std::trunc(point.y)};
  SpawnNpcActionModel model;
  model.NPCName = npcName();
  model.Position = spawnPosition();
  model.FloorLevel = floor();
  model.UseOrientation = useOrientation();
  model.Orientation = {cell, instantOrientation()};
  return Make<SpawnNpcExecutor>(model, delay);
}

void SpawnNpcExecutor::Inject(Injector& needs) { needs(container); }

void SpawnNpcExecutor::Execute() {
  const SpawnNpcActionModel& model = actionModel;
  npc = GetNpcByName(model.NPCName);
  if (npc) {
    npc->Halt();
    npc->TeleportToPosition(model.Position, model.FloorLevel);
  } else {
    npc = SpawnNpc(*storyService, *container, model.NPCName, model.Position, model.FloorLevel);
  }
  EnterNpc(*storyService, *npc, model.Position, model.CustomAnimation);
  if (model.UseOrientation) npc->LookAt(model.Orientation.Point, model.Orientation.Instant);
}

void SpawnNpcExecutor::CheckOnComplete() {
  if (!npc || !npc->IsRotating()) OnComplete();
}

void SpawnNpcExecutor::OnComplete() {
  if (IsPresent(npc)) SaveNpcPlace(*storyService, *npc, actionModel.Position, SavedGesture::Keep);
  ExecutorOf::OnComplete();
}

// --- going

void DespawnNpcActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("npc_name", npcName);
  ports.In("scene", scene);
}

std::shared_ptr<BaseExecutor> DespawnNpcActionNode::GetConcreteExecutor(float delay) {
  DespawnNpcActionModel model;
  model.NPCName = npcName();
  return Make<DespawnNpcExecutor>(model, delay);
}

void DespawnNpcExecutor::Execute() { RemoveNpc(*storyService, actionModel.NPCName); }

}  // namespace lumora
