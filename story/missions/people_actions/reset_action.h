#pragma once
#include <string>
#include <vector>

#include "story/map/objects/object_models.h"
#include "story/missions/actions/action_node.h"
#include "story/missions/entities.h"

// The action that puts people and objects into a known state in one step.
namespace lumora {

enum class NpcStartBehavior { Spawn /*taken out and put back*/, Despawn };
template <>
inline constexpr std::string_view EnumNames<NpcStartBehavior>[] = {"Spawn", "Despawn"};

struct ResetNpcEntity {
  std::string NpcName;
  Vec2 Position;
  lumora::FloorLevel FloorLevel = lumora::FloorLevel::Main;
  bool UseOrientation = true;
  Vec2 OrientationPosition;
  int Animation = 0;  // a gesture that is held
  NpcStartBehavior StartBehavior{};
  void Describe(Fields& fields);
};

struct ResetMapObjectEntity {
  std::string MapObjectId;
  int MapObjectLevel = -1;  // the index of a look, first among the present one's siblings; negative: as it is
  HiddenState MapObjectHiddenState{};
  int AnimationNumber = 0;
  void Describe(Fields& fields);
};

// For graphs' own data; no action reads it.
struct NpcSnapshotEntity {
  std::string npcName;
  Vec3Int position, orientationPosition;
  FloorLevel floorLevel = FloorLevel::Main;
  int Animation = 0;
  std::string BehaviourId;
  void Describe(Fields& fields);
};

struct ResetActionModel : ActionModel<ResetActionModel, ActionType::Reset> {
  std::vector<ResetNpcEntity> NpcSnapshots;
  std::vector<ResetMapObjectEntity> MapObjectSnapshots;
};

class ResetExecutor final : public ExecutorOf<ResetActionModel> {
 public:
  using ExecutorOf::ExecutorOf;
  void Inject(Injector& needs) override;

 private:
  void Execute() override;
  void CheckOnComplete() override { OnComplete(); }
  void OnReset() override;  // takes out those whom it has placed; their entries stay
  void Place(const ResetNpcEntity& entity) const;
  void Apply(const ResetMapObjectEntity& entity) const;

  std::shared_ptr<Container> container;
};

class ResetActionNode final : public LastingActionNode {
 public:
  ValueInput<std::vector<ResetNpcEntity>> InputNpcSnapshotList;

 private:
  void RegisterPorts(Ports& ports) override;
  std::shared_ptr<BaseExecutor> GetConcreteExecutor(float delay) override;
  void OnNodeComplete() override { completedOptional.Call(); }

  ValueInput<ProjectSceneName> scene;  // that of the map that plays, whatever it says
  ValueInput<std::vector<ResetMapObjectEntity>> mapObjects;
  FlowOutput completedOptional;
};

}  // namespace lumora
