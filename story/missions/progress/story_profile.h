#pragma once
#include <string>
#include <vector>

#include "base/date_time.h"
#include "base/ordered_map.h"
#include "framework/contracts/services.h"
#include "story/groundwork/map_kinds.h"

namespace lumora {

// Where the story has left one person on one map.
struct NpcModelEntity {
  std::string SceneName, NpcID;
  Vec3 SpawnPosition;       // in cells
  float SpawnRotation = 0;  // degrees
  int CustomAnimation = 0;  // 0: none
  FloorLevel FlorLevel = FloorLevel::Main;
  void Describe(Fields& fields);
};

// All that is saved of the story. Missions and chapters go by their ids, cameras by the names of their scenes.
struct StoryProgressPlayerProfile : ProfilePartOf<ProfileLine::Story> {
  static constexpr NameOf<StoryProgressPlayerProfile> FullName =
      "VarovUvazede.Scripts.Gameplay.Environment.Objects.StoryProgressPlayerProfile";

  std::vector<std::string> CompletedChoices;  // the wrong ones that were tried
  std::vector<std::string> CompletedMissions;
  std::vector<std::string> CompletedAnswers;  // those among them, right and wrong, that belong to the one that asks
  std::vector<NpcModelEntity> NpcModels;
  OrderedMap<std::string, Vec3> CameraPositions;
  OrderedMap<std::string, float> CameraZoom;
  OrderedMap<std::string, DateTime> MissionsFirstAvailableTime, MissionsLastCompleteTime;
  OrderedMap<std::string, int> MissionsCompleteCounter;

  void Describe(Fields& fields) override;
  // Has more missions, whatever the answers they took; of equally many, the later ones.
  bool IsFurtherThan(const BasePlayerProfile& other) const override;
  void CopyFrom(const StoryProgressPlayerProfile* source) { *this = source ? *source : StoryProgressPlayerProfile(); }
};

}  // namespace lumora
