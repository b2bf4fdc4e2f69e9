#pragma once
#include "story/missions/nodes/mission_nodes.h"

namespace lumora {

struct MissionModelBrackwater {};  // a sub-model that marks the missions of this game

// This game's mission: offered by a map object, and perhaps again and again. A repeatable one is available for a while,
// then cools down, and so on from when it first was available; a completion begins a cooldown. As such a window opens
// and closes, it enters and leaves with the context Custom.
class MissionNodeBrackwater : public MissionBaseNode {
 public:
  bool IsManual() const { return concrete.IsManual(); }
  void StopRepeating();  // until the flow comes again; an open window closes

 private:
  void RegisterPorts(Ports& ports) override;
  void Update() override;
  void SetupSubModels(MissionCommonModel& model) override;
  void OnStateChanged() override;
  void UpdateRepeatableTimers();

  ConcreteMissionPorts concrete;
  ValueInput<MapObjectPathEntity> mapObject;
  ValueInput<RepeatableMissionEntity> repeatableMission;
  ValueInput<MapObjectBubbleReferenceEntity> bubble;
  ValueInput<MapObjectAnimationEntity> lockedAnimation, unaffordableAnimation, availableAnimation, completeAnimation;

  bool isRepeatable = false;                                   // and not about to start, or running
  double availableCompleteTime = 0, cooldownCompleteTime = 0;  // of the present period, by the world's clock
};

}  // namespace lumora
