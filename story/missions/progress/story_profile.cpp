#include "story/missions/progress/story_profile.h"

#include <algorithm>

#include "engine/objects/value_fields.h"

namespace lumora {

void NpcModelEntity::Describe(Fields& fields) {
  fields("SceneName", SceneName);
  fields("NpcID", NpcID);
  fields("SpawnPosition", SpawnPosition);
  fields("SpawnRotation", SpawnRotation);
  fields("CustomAnimation", CustomAnimation);
  fields.Converted<EnumAsNumber<FloorLevel>>("FlorLevel", FlorLevel);
}

void StoryProgressPlayerProfile::Describe(Fields& fields) {
  fields("CompletedChoices", CompletedChoices);
  fields("CompletedMissions", CompletedMissions);
  fields("CompletedAnswers", CompletedAnswers);
  fields("NpcModels", NpcModels);
  fields("CameraPositions", CameraPositions);
  fields("CameraZoom", CameraZoom);
  fields("MissionsFirstAvailableTime", MissionsFirstAvailableTime);
  fields("MissionsLastCompleteTime", MissionsLastCompleteTime);
  fields("MissionsCompleteCounter", MissionsCompleteCounter);
}

bool StoryProgressPlayerProfile::IsFurtherThan(const BasePlayerProfile& other) const {
  const auto reached = [](const StoryProgressPlayerProfile& copy) {
    DateTime last;
    for (const auto& [mission, time] : copy.MissionsLastCompleteTime) last = std::max(last, time);
    return std::pair(std::ssize(copy.CompletedMissions) - std::ssize(copy.CompletedAnswers), last);
  };
  return reached(*this) > reached(dynamic_cast<const StoryProgressPlayerProfile&>(other));
}

}  // namespace lumora
