#pragma once
#include <vector>

#include "engine/geometry/math.h"
#include "engine/objects/alive.h"

namespace lumora {

class MapObject;

struct NpcPathElement {
  Vec3 targetPoint;             // of the world
  Ref<MapObject> targetObject;  // the door or stairs on the way there, or what is to be used there; may be empty
};

// What is left of a walk, without the place where the person stands.
using NpcPath = std::vector<NpcPathElement>;

}  // namespace lumora
