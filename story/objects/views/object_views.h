#pragma once
#include "story/objects/views/base_object_view.h"

// The view of each kind of map object. None draws anything yet.
namespace lumora {

class MapObjectView : public BaseObjectView {};
class DoorObjectView final : public MapObjectView {};
class WindowObjectView final : public MapObjectView {};
class WallBlockerObjectView final : public MapObjectView {};
class MapObject3DView final : public BaseObjectView {};
class MapModifierView final : public BaseObjectView {};

}  // namespace lumora
