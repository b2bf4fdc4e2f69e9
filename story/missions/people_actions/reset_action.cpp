#include "story/missions/people_actions/reset_action.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "story/groundwork/services.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/world_service.h"
#include "story/missions/people_actions/npc_presence.h"

namespace lumora {
namespace {

const BaseObjectUpgradeModel* LookWithIndex(const UpgradableMapObject& object, int index) {
  for (const BaseObjectUpgradeModel* sibling : object.GetCurrentStateSiblingsUpgradeModel())
    if (sibling->stateIndex == index) return sibling;
  const auto found = std::ranges::find(object.upgradeList, index, &BaseObjectUpgradeModel::stateIndex);
  return found == object.upgradeList.end() ? nullptr : &*found;
}

}  // namespace

void ResetNpcEntity::Describe(Fields& fields) {
  fields("NpcName", NpcName);
  fields("Position", Position);
  fields("FloorLevel", FloorLevel);
  fields("UseOrientation", UseOrientation);
  fields("OrientationPosition", OrientationPosition);
  fields("Animation", Animation);
  fields("StartBehavior", StartBehavior);
}

void ResetMapObjectEntity::Describe(Fields& fields) {
  fields("MapObjectId", MapObjectId);
  fields("MapObjectLevel", MapObjectLevel);
  fields("MapObjectHiddenState", MapObjectHiddenState);
  fields("AnimationNumber", AnimationNumber);
}

void NpcSnapshotEntity::Describe(Fields& fields) {
  fields("npcName", npcName);
  fields("position", position);
  fields("orientationPosition", orientationPosition);
  fields("floorLevel", floorLevel);
  fields("Animation", Animation);
  fields("BehaviourId", BehaviourId);
}

void ResetActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("scene", scene);
  ports.In("npcs", InputNpcSnapshotList);
  ports.In("map_objects", mapObjects);
  ports.Out("CompletedOptional", completedOptional);
}

std::shared_ptr<BaseExecutor> ResetActionNode::GetConcreteExecutor(float delay) {
  ResetActionModel model;
  model.NpcSnapshots = InputNpcSnapshotList();
  model.MapObjectSnapshots = mapObjects();
  return Make<ResetExecutor>(model, delay);
}

void ResetExecutor::Inject(Injector& needs) { needs(container); }

void ResetExecutor::Execute() {
  for (const ResetNpcEntity& entity : actionModel.NpcSnapshots) {
    RemoveNpc(*storyService, entity.NpcName);
    if (entity.StartBehavior == NpcStartBehavior::Spawn) Place(entity);
  }
  for (const ResetMapObjectEntity& entity : actionModel.MapObjectSnapshots) Apply(entity);
}

void ResetExecutor::Place(const ResetNpcEntity& entity) const {
  NpcView& npc = SpawnNpc(*storyService, *container, entity.NpcName, entity.Position, entity.FloorLevel);
  if (entity.UseOrientation) npc.LookAt(entity.OrientationPosition, true);
  npc.ExecutePlayCustomAnimation(CustomAnimationOrder::Held(entity.Animation));
  EnterNpc(*storyService, npc, entity.Position, entity.Animation);
  SaveNpcGesture(*storyService, entity.NpcName, entity.Animation);
}

void ResetExecutor::Apply(const ResetMapObjectEntity& entity) const {
  IServices& services = storyService->GetAppServices();
  UpgradableMapObject* object = services.World->GetUpgradableObjectById(entity.MapObjectId);
  if (!object) return ZemblaLogger::LogError("Can not find upgradable map object " + entity.MapObjectId);
  if (entity.MapObjectLevel >= 0) {
    const BaseObjectUpgradeModel* look = LookWithIndex(*object, entity.MapObjectLevel);
    if (!look) return ZemblaLogger::LogError("Can not find upgrade: " + std::to_string(entity.MapObjectLevel));
    if (object->ProgressModel->upgradeId != look->id) {
      object->ProgressModel->Upgrade(look->id, -1);
      object->Activate(object->model, object->ProgressModel, services);
    }
  }
  if (entity.MapObjectHiddenState != HiddenState::Default) object->SetHidden(entity.MapObjectHiddenState);
  if (auto* animated = dynamic_cast<MapObject*>(object); animated && entity.AnimationNumber > 0)
    animated->SetAnimationState(entity.AnimationNumber);
}

void ResetExecutor::OnReset() {
  for (const ResetNpcEntity& entity : actionModel.NpcSnapshots)
    if (entity.StartBehavior == NpcStartBehavior::Spawn) DespawnNpc(*storyService, entity.NpcName);
}

}  // namespace lumora
