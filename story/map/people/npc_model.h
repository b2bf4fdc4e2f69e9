#pragma once
#include <string>

#include "story/groundwork/map_kinds.h"
#include "story/map/map_models.h"

namespace lumora {

// What a person is doing.
enum class NpcState {
  Default,
  Idle,
  DefaultInteraction,
  SitInteraction,
  PlayCustomAnimation,
  Move,
  DoorInteraction,
  StairsInteraction
};

enum class NpcRotationMode { DefaultSpeed, Instant, SetSpeed, SetDuration };
template <>
inline constexpr std::string_view EnumNames<NpcRotationMode>[] = {"DefaultSpeed", "Instant", "SetSpeed", "SetDuration"};

// Who a person is, and on which floor.
struct NpcModel : ISerializableModel {
  static constexpr float DEFAULT_ROTATION_SPEED = 720;

  std::string id;       // given by the world service
  std::string npcName;  // of the template, once the person is activated
  FloorLevel floorLevel = FloorLevel::Main;
  bool outdoorTrigger = false;   // the main character, by whom the map shows floors, and houses from inside or outside
  float rotationSpeed = 0;       // degrees a second; 0 is the default
  float speedUnitPerSec = 1;     // on the physics layer
  bool useSavedRotation = true;  // when a saved game brings the person back

  bool IsInitialized() const { return !id.empty(); }
  float RotationSpeed() const { return rotationSpeed > 0 ? rotationSpeed : DEFAULT_ROTATION_SPEED; }
  void SetNewFloorLevel(FloorLevel level) {
    if (level != floorLevel) Set(&NpcModel::floorLevel, level);
  }

  void Describe(Fields& fields);
  std::string GetGUID() const override { return id; }
  std::shared_ptr<ISerializableModel> GetClone() const override;  // throws std::logic_error
  int GetHashString() const override;
};

}  // namespace lumora
