#pragma once
#include <memory>

#include "engine/geometry/vec3int.h"
#include "engine/objects/object.h"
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

}  // namespace lumora
