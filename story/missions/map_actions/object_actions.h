#pragma once
#include <string>
#include <vector>

#include "story/map/objects/object_models.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/entities.h"

// What a mission does to a map's objects and rooms. An unknown object or person fails the action, unless said
// otherwise.
namespace lumora {

class MapGroup;
class MapObject;

// --- sends a person to use an object, and ends as the person sets off

struct MapObjectInteractActionModel : ActionModel<MapObjectInteractActionModel, ActionType::MapObjectInteract> {
  std::string NPCName, MapObjectID;
  InteractionPointType InteractionPoint{};
};

class MapObjectInteractExecutor : public ExecutorOf<MapObjectInteractActionModel> {
 public:
  using ExecutorOf::ExecutorOf;

 private:
  void Execute() override;
  void OnComplete() override;
  void OnReset() override { Release(); }
  void Release();

  Ref<MapObject> mapObject;
  Subscription stateChanges;
};

class MapObjectInteractActionNode : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<std::string> npc;
  ValueInput<MapObjectPathEntity> mapObject;
  ValueInput<InteractionPointType> interactionPoint;
};

// --- whether an object can be tapped and used

struct MapObjectInteractivityActionModel
    : ActionModel<MapObjectInteractivityActionModel, ActionType::MapObjectInteractivity> {
  std::string MapObjectID;
  bool Interactivity = false;
};

struct MapObjectInteractivityExecutor : ExecutorOf<MapObjectInteractivityActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
};

class MapObjectInteractivityActionNode : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<bool> interactivity;
  ValueInput<MapObjectPathEntity> mapObject;
};

// --- starts one of an object's numbered animations, and does not wait for it

struct PlayObjectAnimationActionModel : ActionModel<PlayObjectAnimationActionModel, ActionType::PlayObjectAnimation> {
  std::string MapObjectID;
  int AnimationNumber = 0;  // 0: none
};

struct PlayObjectAnimationExecutor : ExecutorOf<PlayObjectAnimationActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
  void OnReset() override;
};

class PlayObjectAnimationActionNode : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<MapObjectPathEntity> mapObject;
  ValueInput<MapObjectAnimationEntity> animation;
};

// --- shows and hides objects and wall blockers, in the order of their lists

struct ObjectActivityData {
  std::string MapObjectID;
  lumora::HiddenState HiddenState{};
};
struct ObjectsActivityActionModel : ActionModel<ObjectsActivityActionModel, ActionType::ObjectsActivity> {
  std::vector<ObjectActivityData> ObjectsActivityData;
};

struct ObjectsActivityExecutor : ExecutorOf<ObjectsActivityActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
};

class SetSceneObjectActiveNode : public LastingActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<ObjectData> inputSceneObjectData;
  ValueInput<HiddenState> inputObjectState;
};

struct BlockerActivityData {
  std::string BlockerID, SceneName;
  lumora::HiddenState HiddenState{};
  void Describe(Fields& fields);
};
struct BlockersActivityActionModel : ActionModel<BlockersActivityActionModel, ActionType::BlockerActivity> {
  std::vector<lumora::BlockerActivityData> BlockerActivityData;
};

struct BlockerActivityExecutor : ExecutorOf<BlockersActivityActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
};

class BlockersActivityActionNode : public LastingActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<std::vector<BlockerActivityData>> blockers;
};

// --- opens a locked room, and ends when it has brightened; an unknown one is passed over

struct UnfadeGroupActionModel : ActionModel<UnfadeGroupActionModel, ActionType::UnfadeGroup> {
  std::string GroupId;
};

class UnfadeGroupExecutor : public ExecutorOf<UnfadeGroupActionModel> {
 public:
  using ExecutorOf::ExecutorOf;
  void Validate() override;  // locks it again

 private:
  void Execute() override;
  void CheckOnComplete() override;

  Ref<MapGroup> mapGroup;
};

class UnfadeGroupActionNode : public LastingActionNode {
 public:
  void CatchUp() override;  // does not mind an open one

 private:
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  ValueInput<std::string> groupId;
};

}  // namespace lumora
