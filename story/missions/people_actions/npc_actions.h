#pragma once
#include <string>

#include "story/map/walking/npc_physics_controller.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/entities.h"

// The actions that bring people onto a map, move them about and take them away. Each notes in the story's progress
// where the person is left. Places are fractional cells; a name that nobody has does nothing.
namespace lumora {

struct NpcOrientationSettings {
  Vec2 Point;
  bool Instant = false;
};

// --- a walk. One that ends short still saves its target.

struct MoveNpcActionModel : ActionModel<MoveNpcActionModel, ActionType::MoveNPC> {
  std::string NPCName;
  Vec2 Position;
  float Multiplicator = 1;
  int MovementNumber = 0;
  bool IsInstant = false;  // the action is over at once, while the person walks on
};

class MoveNpcExecutor final : public ExecutorOf<MoveNpcActionModel> {
 public:
  using ExecutorOf::ExecutorOf;

 private:
  void Execute() override;
  void CheckOnComplete() override;
  void OnComplete() override;
  void OnReset() override { listening.clear(); }
  bool IsAtPosition() const;

  Ref<NpcView> npc;
  std::vector<Subscription> listening;
};

class MoveNpcActionNode final : public BaseActionNode {
 public:
  ValueInput<std::string> NpcName;
  ValueInput<float> Multiplicator = 1;

 private:
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;

  ValueInput<Vec2> position;
  ValueInput<int> moveAnimation;
};

// --- a turn

struct RotateNpcActionModel : ActionModel<RotateNpcActionModel, ActionType::RotateNPC> {
  std::string NPCName;
  NpcOrientationSettings Orientation;
  NpcTurn Turn;
};

class RotateNpcExecutor final : public ExecutorOf<RotateNpcActionModel> {
 public:
  using ExecutorOf::ExecutorOf;

 private:
  void Execute() override;
  void CheckOnComplete() override;
  void OnComplete() override;

  Ref<NpcView> npcView;
};

class RotateNpcActionNode final : public BaseActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;

  ValueInput<std::string> npc;
  ValueInput<Vec2> lookAt;
  ValueInput<NpcRotationMode> rotationMode;
  ValueInput<float> rotationSpeed, duration;
  ValueInput<Curve> remapCurve;
};

// --- another place, at once

struct SetNpcActionModel : ActionModel<SetNpcActionModel, ActionType::SetNPC> {
  std::string NPCName;
  Vec2 Position, PointAt;
  bool ActiveFloorLevel = false;  // the person stays on the floor
  lumora::FloorLevel FloorLevel = lumora::FloorLevel::Main;
};

struct SetNpcExecutor final : ExecutorOf<SetNpcActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
  void CheckOnComplete() override { OnComplete(); }
};

class SetNpcActionNode final : public LastingActionNode {
 public:
  bool activeFloorLevel = false;  // then it has no "flor"
  void Describe(Fields& fields) override { fields("activeFloorLevel", activeFloorLevel); }

 private:
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;

  ValueInput<std::string> npcName;
  ValueInput<Vec2> position, lookAt;
  ValueInput<FloorLevel> floor = FloorLevel::Main;
};

// --- coming; one who is there already is put at the place

struct SpawnNpcActionModel : ActionModel<SpawnNpcActionModel, ActionType::SpawnNPC> {
  std::string NPCName;
  Vec2 Position;
  lumora::FloorLevel FloorLevel = lumora::FloorLevel::Main;
  bool UseOrientation = false;
  NpcOrientationSettings Orientation{{}, true};
  int CustomAnimation = 0;  // only saved
};

class SpawnNpcExecutor final : public ExecutorOf<SpawnNpcActionModel> {
 public:
  using ExecutorOf::ExecutorOf;
  void Inject(Injector& needs) override;

 private:
  void Execute() override;
  void CheckOnComplete() override;
  void OnComplete() override;

  std::shared_ptr<Container> container;
  Ref<NpcView> npc;
};

class SpawnNpcActionNode final : public LastingActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;

  ValueInput<std::string> npcName;
  ValueInput<Vec2> spawnPosition, orientationPosition;
  ValueInput<FloorLevel> floor = FloorLevel::Main;
  ValueInput<bool> useOrientation = true, instantOrientation;
};

// --- going

struct DespawnNpcActionModel : ActionModel<DespawnNpcActionModel, ActionType::DespawnNPC> {
  std::string NPCName;
};

struct DespawnNpcExecutor final : ExecutorOf<DespawnNpcActionModel> {
  using ExecutorOf::ExecutorOf;
  void Execute() override;
  void CheckOnComplete() override { OnComplete(); }
};

class DespawnNpcActionNode final : public LastingActionNode {
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;

  ValueInput<std::string> npcName;
  ValueInput<ProjectSceneName> scene;  // that of the map that plays, whatever it says
};

}  // namespace lumora
