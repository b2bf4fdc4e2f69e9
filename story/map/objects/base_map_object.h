#pragma once
#include <memory>

#include "engine/geometry/vec3int.h"
#include "engine/objects/object.h"
#include "story/groundwork/map_kinds.h"
#include "story/groundwork/state_machine_manager.h"

namespace lumora {

class Sprite;

// Base of a map's objects and rooms.
class BaseMapObject : public Component, public IStateMachinesHolder {
 public:
  virtual Vec3Int GetCellPosition() const = 0;
  virtual std::shared_ptr<Sprite> GetPreview() const = 0;
  virtual std::shared_ptr<Sprite> GetStatePreview(int /*position in its list*/) const { return nullptr; }
  virtual void Destroy() = 0;  // takes it from the map
};

// What a map object asks of the room that holds it.
struct IUpgradableObjectParent : Interface {
  virtual bool IsAccessToChildrenLocked() const = 0;
  virtual bool IsChildrenMustBeLocked() const = 0;
  virtual FloorLevelVisibility GetFloorLevelVisibility() const = 0;
  virtual bool WasShownFromOutside() const = 0;  // the main character is out of doors
  virtual bool IsOutdoorPreviewMode() const = 0;
  virtual Object& GetTransformForChildren() const = 0;
  Event<> OnUpdate;  // one of the last two answers about the outdoors may have changed
};

}  // namespace lumora
