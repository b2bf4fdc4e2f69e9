#include "story/engine/progress/story_profile.h"

#include "engine/objects/value_fields.h"

namespace lumora {
namespace {

// Content names floors; saved games number them.
struct FloorAsNumber {
  static void Read(FloorLevel& field, const Json& json, FieldReader&) {
    if (json.Int() < 0 || json.Int() >= std::ssize(EnumNames<FloorLevel>)) detail::FailOutOfRange(json);
    field = static_cast<FloorLevel>(json.Int());
  }
  static void Write(const FloorLevel& field, JsonWriter& out) { out.Int(static_cast<int>(field)); }
};

}  // namespace

void NpcModelEntity::Describe(Fields& fields) {
  fields("SceneName", SceneName);
  fields("NpcID", NpcID);
  fields("SpawnPosition", SpawnPosition);
  fields("SpawnRotation", SpawnRotation);
  fields("CustomAnimation", CustomAnimation);
  fields.Converted<FloorAsNumber>("FlorLevel", FlorLevel);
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
