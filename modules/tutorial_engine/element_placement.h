#pragma once
#include <memory>
#include <optional>

#include "engine/geometry/math.h"
#include "engine/objects/object.h"

namespace lumora {

struct BaseElementPlacement;

// Where something shows on the screen, in pixels; a point has no size.
std::optional<Rect> PlaceOnScreen(const Object& object);  // nothing without a camera that shows it

// Finds what an element of a tutorial stands on.
class BaseElementPlacementHandler {
 public:
  // Throws std::out_of_range for a placement of no known kind.
  static std::unique_ptr<BaseElementPlacementHandler> Make(const World& world,
                                                           const std::shared_ptr<BaseElementPlacement>& placement);
  virtual ~BaseElementPlacementHandler() = default;

  virtual std::optional<Rect> Target() = 0;          // on the screen; nothing when it has disappeared
  virtual std::optional<Vec2> GetPosition() = 0;     // of the element, on the screen
  virtual bool TargetWasUpdated() { return false; }  // it has moved since the last call
  const BaseElementPlacement& Placement() const { return *placement; }

 protected:
  std::shared_ptr<BaseElementPlacement> placement;
};

}  // namespace lumora
