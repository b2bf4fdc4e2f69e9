#include "modules/tutorial_engine/element_placement.h"

#include <stdexcept>
#include <utility>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/widgets/canvas.h"
#include "modules/tutorial_engine/scene_paths.h"
#include "modules/tutorial_engine/tutorial_steps.h"

namespace lumora {
namespace {

template <class T>
class PlacementHandlerOf : public BaseElementPlacementHandler {
 public:
  PlacementHandlerOf(const World& world, std::shared_ptr<T> kind) : world(world), values(*kind) {
    placement = std::move(kind);
  }
  std::optional<Vec2> GetPosition() override {
    const auto target = Target();
    return target ? std::optional(target->Min()) : std::nullopt;
  }

 protected:
  Camera* MainCamera() const { return Camera::Main(const_cast<World&>(world)); }
  const World& world;
  const T& values;
};

class RectTransformPlacementHandler final : public PlacementHandlerOf<ElementRectTransformPlacement> {
 public:
  RectTransformPlacementHandler(const World& world, const std::shared_ptr<ElementRectTransformPlacement>& kind)
      : PlacementHandlerOf(world, kind), rectTransform(FindRectInGO()) {}

  std::optional<Rect> Target() override {
    if (rectTransform) return PlaceOnScreen(*rectTransform);
    ZemblaLogger::LogError("MapTutorialManager:: rectTransform is null");
    return {};
  }
  std::optional<Vec2> GetPosition() override {
    const auto target = Target();
    if (!target) return {};
    return target->Min() + target->Size() * values.AnchorPosition;
  }
  bool TargetWasUpdated() override {
    if (!rectTransform) return false;
    const Object::Corners corners = rectTransform->WorldCorners();
    const std::pair now{corners.bottomLeft, corners.topRight};
    return std::exchange(lastSeen, now) != now;
  }

 private:
  Object* FindRectInGO() const {
    Object* const found = FindSceneObjectByPath(world, values.AnchorSceneObject);
    if (found && found->HasRect()) return found;
    ZemblaLogger::LogError((found ? "MapTutorialManager::  Can't find rect transform in game object with path \""
                                  : "MapTutorialManager:: Can't find game object with path \"") +
                           values.AnchorSceneObject + '"');
    return nullptr;
  }
  const Ref<Object> rectTransform;
  std::pair<Vec3, Vec3> lastSeen;
};

class WorldObjectPlacementHandler final : public PlacementHandlerOf<ElementWorldObjectPlacement> {
 public:
  using PlacementHandlerOf::PlacementHandlerOf;
  std::optional<Rect> Target() override {
    const Object* const object = FindSceneObjectByPath(world, values.AnchorSceneObject);
    const Camera* const camera = object ? MainCamera() : nullptr;
    if (!camera) return {};
    const Vec2 point = camera->WorldToScreen(object->Position());
    return Rect{point.x, point.y};
  }
};

class ViewportPlacementHandler final : public PlacementHandlerOf<ViewportTutorialElementPlacement> {
 public:
  using PlacementHandlerOf::PlacementHandlerOf;
  std::optional<Rect> Target() override {
    const Camera* const camera = MainCamera();
    if (!camera) return {};
    const Vec2 point = camera->WorldToScreen(camera->ViewportToWorld(values.ViewportPosition));
    return Rect{point.x, point.y};
  }
};

}  // namespace

std::optional<Rect> PlaceOnScreen(const Object& object) {
  const Canvas* const canvas = Canvas::Topmost(object);
  const Camera* const camera = Camera::Main(object.GetWorld());
  if (!canvas && !camera) {
    ZemblaLogger::LogError("MapTutorialManager:: cam is null");
    return {};
  }
  const auto toScreen = [&](Vec3 point) { return canvas ? canvas->ToScreen(point) : camera->WorldToScreen(point); };
  if (!object.HasRect()) {
    const Vec2 point = toScreen(object.Position());
    return Rect{point.x, point.y};
  }
  const Object::Corners corners = object.WorldCorners();
  return Rect::Between(toScreen(corners.bottomLeft), toScreen(corners.topRight));
}

std::unique_ptr<BaseElementPlacementHandler> BaseElementPlacementHandler::Make(
    const World& world, const std::shared_ptr<BaseElementPlacement>& placement) {
  if (auto kind = std::dynamic_pointer_cast<ElementRectTransformPlacement>(placement))
    return std::make_unique<RectTransformPlacementHandler>(world, kind);
  if (auto kind = std::dynamic_pointer_cast<ElementWorldObjectPlacement>(placement))
    return std::make_unique<WorldObjectPlacementHandler>(world, kind);
  if (auto kind = std::dynamic_pointer_cast<ViewportTutorialElementPlacement>(placement))
    return std::make_unique<ViewportPlacementHandler>(world, kind);
  throw std::out_of_range("MapTutorialManager:: a placement is of no known kind");
}

}  // namespace lumora
