/*
 * Carries out the steps of a mission that touch a map's objects and rooms. A node reads its input
 * ports into a plain action model when GetConcreteExecutor is called, and the executor built from
 * it looks things up by id as it runs. Switching, showing and animating finish within Execute.
 * Sending a person to an object ends from a state subscription, and opening a room ends through
 * CheckOnComplete.
 */
#include "story/missions/map_actions/object_actions.h"

#include <stdexcept>

#include "base/zembla_logger.h"
#include "story/groundwork/services.h"
#include "story/map/objects/map_object.h"
#include "story/map/people/npc_view.h"
#include "story/map/rooms/map_group.h"
#include "story/map/world_service.h"

namespace lumora {
namespace {

MapObject& RequiredObject(MapObject* found, const std::string& id) {
  if (!found) throw std::runtime_error("There is no map object \"" + id + '"');
  return *found;
}

}  // namespace

void MapObjectInteractExecutor::Execute() {
  // Both lookups come before the first change, so an unknown person leaves the object as it was.
  MapObject& object = RequiredObject(GetMapObject(actionModel.MapObjectID), actionModel.MapObjectID);
  NpcView* npc = GetNpcByName(actionModel.NPCName);
  if (!npc) throw std::runtime_error("There is no person \"" + actionModel.NPCName + '"');
  mapObject = object;
  // The object becomes available even if it was switched off before, and Release does not switch
  // it back.
  object.model.Set(&MapObjectModel::availableForInteraction, true);
  object.model.Set(&MapObjectModel::actionInteractionPoint, actionModel.InteractionPoint);
  // The side is set first, then the subscription, then the person is sent off: the side must be in
  // the model by then, and a state change made during the last call must already be heard.
  // Whichever state comes first ends the action.
  stateChanges = npc->OnStateChanged.On([this](NpcState) { OnComplete(); });
  npc->ExecuteMoveToObjectAction(object, triggeredBy == TriggeredBy::InputBehavior);
}

void MapObjectInteractExecutor::OnComplete() {
  // This runs from the stateChanges handler. The subscription is ended before the base completes,
  // so a further change of state has nothing to complete.
  Release();
  ExecutorOf::OnComplete();
}

void MapObjectInteractExecutor::Release() {
  stateChanges.End();
  // The exchange empties mapObject, so a reset after completion finds null and does not touch the
  // side again.
  if (const auto used = std::exchange(mapObject, nullptr))
    used->model.Set(&MapObjectModel::actionInteractionPoint, InteractionPointType::Default);
}

void MapObjectInteractActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  // These names are the keys under "values" in a graph file; renaming one cuts off the values
  // saved under it.
  ports.In("npc", npc);
  ports.In("map_object", mapObject);
  ports.In("interaction_point", interactionPoint);
}

std::shared_ptr<BaseExecutor> MapObjectInteractActionNode::GetConcreteExecutor(float delay) {
  MapObjectInteractActionModel model;
  model.NPCName = npc();
  model.MapObjectID = mapObject().MapObjectId;
  model.InteractionPoint = interactionPoint();
  return Make<MapObjectInteractExecutor>(std::move(model), delay);
}

void MapObjectInteractivityExecutor::Execute() {
  RequiredObject(GetMapObject(actionModel.MapObjectID), actionModel.MapObjectID)
      .model.Set(&MapObjectModel::availableForInteraction, actionModel.Interactivity);
  OnComplete();
}

void MapObjectInteractivityActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("interactivity", interactivity);
  ports.In("map_object", mapObject);
}

std::shared_ptr<BaseExecutor> MapObjectInteractivityActionNode::GetConcreteExecutor(float delay) {
  MapObjectInteractivityActionModel model;
  model.MapObjectID = mapObject().MapObjectId;
  model.Interactivity = interactivity();
  return Make<MapObjectInteractivityExecutor>(std::move(model), delay);
}

void PlayObjectAnimationExecutor::Execute() {
  // A missing object is logged and the action still completes, so the mission goes on, unlike with
  // RequiredObject. A number of 0 or less starts nothing.
  if (MapObject* object = GetMapObject(actionModel.MapObjectID); !object) {
    const std::string error = "Play Object Animation. Target object was not found.";
    ZemblaLogger::CrashlyticsLogRequired().Fire(error + " Scene " +
                                                storyService->GetAppServices().GetCurrentSceneName() +
                                                ", map object id " + actionModel.MapObjectID);
    ZemblaLogger::LogError(error);
  } else if (actionModel.AnimationNumber > 0) {
    object->SetAnimationState(actionModel.AnimationNumber);
  }
  OnComplete();
}

void PlayObjectAnimationExecutor::OnReset() {
  if (MapObject* object = GetMapObject(actionModel.MapObjectID)) object->ResetAnimation();
}

void PlayObjectAnimationActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("map_object", mapObject);
  ports.In("ma_object_animation", animation);
}

std::shared_ptr<BaseExecutor> PlayObjectAnimationActionNode::GetConcreteExecutor(float delay) {
  PlayObjectAnimationActionModel model;
  model.MapObjectID = mapObject().MapObjectId;
  model.AnimationNumber = animation().AnimationNumber;
  return Make<PlayObjectAnimationExecutor>(std::move(model), delay);
}

void ObjectsActivityExecutor::Execute() {
  for (const auto& [id, state] : actionModel.ObjectsActivityData) RequiredObject(GetMapObject(id), id).SetHidden(state);
  OnComplete();
}

void SetSceneObjectActiveNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("Scene Object Data", inputSceneObjectData);
  ports.In("Object state", inputObjectState);
  // Hands the same object on, so that the next node can be wired to this one's output.
  ports.Out("Scene Object Data", [this] { return inputSceneObjectData(); });
}

std::shared_ptr<BaseExecutor> SetSceneObjectActiveNode::GetConcreteExecutor(float delay) {
  ObjectsActivityActionModel model;
  model.ObjectsActivityData = {{inputSceneObjectData().ObjectId, inputObjectState()}};
  return Make<ObjectsActivityExecutor>(std::move(model), delay);
}

void BlockerActivityData::Describe(Fields& fields) {
  fields("BlockerID", BlockerID);
  fields("HiddenState", HiddenState);
  fields("SceneName", SceneName);
}

void BlockerActivityExecutor::Execute() {
  // An unknown id throws partway: with wall, ghost, door, the wall is changed, the door is not,
  // and OnComplete is not reached.
  for (const BlockerActivityData& entry : actionModel.BlockerActivityData)
    RequiredObject(GetMapObject(entry.BlockerID), entry.BlockerID).SetHidden(entry.HiddenState);
  OnComplete();
}

void BlockersActivityActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("blockers", blockers);
}

std::shared_ptr<BaseExecutor> BlockersActivityActionNode::GetConcreteExecutor(float delay) {
  BlockersActivityActionModel model;
  model.BlockerActivityData = blockers();
  return Make<BlockerActivityExecutor>(std::move(model), delay);
}

// Darkens the room again, so that the next Execute finds it faded and does not stop at the check
// for an open one.
void UnfadeGroupExecutor::Validate() {
  if (MapGroup* room = storyService->GetAppServices().World->GetGroupById(actionModel.GroupId)) room->FadeGroup(true);
}

void UnfadeGroupExecutor::Execute() {
  MapGroup* room = storyService->GetAppServices().World->GetGroupById(actionModel.GroupId);
  // Leaving mapGroup null is enough to end the action, because CheckOnComplete then completes it.
  if (!room) return;
  if (!room->IsFaded())
    return ZemblaLogger::LogError("Try unfade group " + actionModel.GroupId + " but it already unfaded");
  mapGroup = room;
  room->FadeGroup(false);
}

void UnfadeGroupExecutor::CheckOnComplete() {
  if (!mapGroup) return OnComplete();
  // On a floor that is dimmed or hidden it stays in Fade, however bright it has become.
  const bool isDark = mapGroup->State() == GroupState::Fade && mapGroup->model.currentColor.a > 0;
  // Alpha decides while the state is Fade: at 0.4 the action waits, at 0 it may end. Objects that
  // have not loaded hold it back even in a bright room.
  if (!isDark && mapGroup->ProgressModel->ObjectsLoaded) OnComplete();
}

void UnfadeGroupActionNode::CatchUp() {
  // Opens the room with no executor, so nothing waits for it to brighten.
  if (MapGroup* room = storyService->GetAppServices().World->GetGroupById(groupId())) room->FadeGroup(false);
}

void UnfadeGroupActionNode::RegisterPorts(Ports& ports) {
  BaseActionNode::RegisterPorts(ports);
  ports.In("group_id", groupId);
}

std::shared_ptr<BaseExecutor> UnfadeGroupActionNode::GetConcreteExecutor(float delay) {
  UnfadeGroupActionModel model;
  model.GroupId = groupId();
  return Make<UnfadeGroupExecutor>(std::move(model), delay);
}

}  // namespace lumora
