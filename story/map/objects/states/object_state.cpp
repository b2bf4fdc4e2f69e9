/*
 * Small helpers that the states share for the obstacle, the hit area and the frame time. An object
 * without an obstacle is left as it is.
 */
#include "story/map/objects/states/object_state.h"

#include "engine/objects/world.h"
#include "story/map/objects/object_parts.h"
#include "story/map/walking/physics_object.h"

namespace lumora {

void AbstractObjectState::EnableWalkAreaCollider(bool on) {
  if (data.physicsObject) data.physicsObject->EnableSceneObject(on);
}

void AbstractObjectState::RebuildHitArea() {
  // Asks for the look of this moment, as upgradeModel stays the one that the state began with.
  const BaseObjectUpgradeModel& look = object.CurrentLook();
  if (!look.paths.empty()) object.Owner().GetOrAdd<MapObjectHitArea>().RebuildCollider(object, look);
}

float AbstractObjectState::FrameTime() const { return static_cast<float>(object.GetWorld().clock.delta); }

}  // namespace lumora
