#pragma once
#include <functional>

#include "engine/geometry/vec3int.h"
#include "engine/objects/object.h"

namespace lumora {

struct IServices;

// Lets an editor drag its object from cell to cell. The points are of the world.
class BaseInputController : public Component {
 public:
  using Callback = std::function<void(Vec3Int cell)>;
  // Hears every step of a drag, and the cell under the pointer at its end. They replace those that it had.
  void Initialize(IServices& services, Callback onPositionUpdate, Callback onPositionChanged);
  void RemoveEvents() { OnPositionUpdate = OnPositionChanged = nullptr; }

  virtual void OnMousePressInEditor(Vec3 pointer);
  virtual void OnMouseDragInEditor(Vec3 pointer);
  virtual void OnMouseUpInEditor(Vec3 pointer);
  virtual bool IsAllowBubbleDispatching() const { return false; }

  Vec3 mouseToObjectDisplacement;

 private:
  IServices* appServices = nullptr;
  Callback OnPositionUpdate, OnPositionChanged;
};

// Unused in this game.
class ModifierInputController final : public BaseInputController {};

// A layer is not dragged, and passes the pointer on. Unused in this game.
class LayerInputController final : public BaseInputController {
 public:
  void OnMousePressInEditor(Vec3) override {}
  void OnMouseDragInEditor(Vec3) override {}
  void OnMouseUpInEditor(Vec3) override {}
  bool IsAllowBubbleDispatching() const override { return true; }
};

}  // namespace lumora
