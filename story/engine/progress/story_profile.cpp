/*
 * Names the fields of the saved story profile and of each person in it, so that a Fields object
 * can visit them one by one.
 */
#include "story/engine/progress/story_profile.h"

#include "engine/objects/value_fields.h"

namespace lumora {

void NpcModelEntity::Describe(Fields& fields) {
  fields("SceneName", SceneName);
  fields("NpcID", NpcID);
  fields("SpawnPosition", SpawnPosition);
  fields("SpawnRotation", SpawnRotation);
  fields("CustomAnimation", CustomAnimation);
  // EnumAsNumber handles the floor by its number, Main being 2, so a new enumerator put before
  // others would change the floor of people already saved.
  fields.Converted<EnumAsNumber<FloorLevel>>("FlorLevel", FlorLevel);
}

void StoryProgressPlayerProfile::Describe(Fields& fields) {
  fields("CompletedChoices", CompletedChoices);
  fields("CompletedMissions", CompletedMissions);
  fields("NpcModels", NpcModels);
  fields("CameraPositions", CameraPositions);
  fields("CameraZoom", CameraZoom);
  fields("MissionsFirstAvailableTime", MissionsFirstAvailableTime);
  fields("MissionsLastCompleteTime", MissionsLastCompleteTime);
  fields("MissionsCompleteCounter", MissionsCompleteCounter);
}

}  // namespace lumora
