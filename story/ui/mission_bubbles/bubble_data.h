#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/inventory.h"
#include "story/missions/mission_models.h"

namespace lumora {

enum class MapObjectBubbleState { Locked, Unlocked, Completed };  // only an unlocked one offers its mission

// What a mission says of its bubble. It is Repeatable only if it has the times for that.
struct MapObjectBubbleInfoEntity : RepeatableMissionModel {
  std::string SceneName, MapObjectId, MissionId;
  std::shared_ptr<lumora::Template> Template;  // null: the default one
  // What the map object plays; below 1: nothing.
  int LockedAnimation = 0, AvailableUnaffordableAnimation = 0, AvailableAnimation = 0, CompleteAnimation = 0;
  Items Cost;  // no amount is below 1
};

struct ResourceRequirementEntity {
  Guid Id;
  std::shared_ptr<Sprite> Icon;
  int AmountRequired = 0, AmountAvailable = 0;
};

// How a bubble of the present map stands.
struct MapObjectBubbleDataEntity {
  std::shared_ptr<const MapObjectBubbleInfoEntity> InfoEntity;
  std::vector<ResourceRequirementEntity> ResourceRequirements;
  MapObjectBubbleState State = MapObjectBubbleState::Locked;
  bool IsHidden = false;                                     // some mission runs
  double AvailableStartTime = 0, AvailableCompleteTime = 0;  // a repeatable mission's window, by the world's clock

  // So the bubble shows: the missions before this one are completed, and none is running. Whether it can be paid is
  // another matter.
  bool IsOffered() const { return !IsHidden && State == MapObjectBubbleState::Unlocked; }
  bool HasEnoughResources() const;
  int GetCurrentMapObjectAnimation() const;
  std::string ToString() const;
};
using BubbleData = std::shared_ptr<MapObjectBubbleDataEntity>;

}  // namespace lumora
