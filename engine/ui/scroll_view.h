#pragma once
#include "engine/ui/controls.h"

namespace lumora {

// Shows how far a scroll view is scrolled, and scrolls it when it is dragged. The value is 0 at the lower or left end.
class ScrollBar final : public Slider {
 public:
  float size = 0.2f;  // the handle's share of the bar

  void Describe(Fields& fields) override;
  void LateUpdate() override;
};

// A window onto a larger content, moved by dragging or by the wheel. Code may move the content by its anchored
// position, too. What reaches beyond the viewport is cut off.
class ScrollView final : public Component, public IPointerDrag, public IPointerScroll, public IPointerDown {
 public:
  Ref<Object> content;
  Ref<Object> viewport;  // none: its own object
  bool horizontal = false, vertical = true;
  float glide = 0.135f;     // share of its speed that is left after one second; 0: stops at once
  float elasticity = 0.1f;  // seconds to come back from beyond the end; 0: never goes beyond
  float wheelStep = 80;     // units
  Ref<ScrollBar> horizontalBar, verticalBar;
  BoundEvent<Vec2> onChanged;  // the new Position()

  // 0, 0 shows the lower left end of the content, 1, 1 the upper right.
  Vec2 Position() const;
  void SetPosition(Vec2 position);
  void StopGliding() { velocity = {}; }

  void Describe(Fields& fields) override;
  void Enabled() override;
  void LateUpdate() override;
  void PointerDown(const Pointer& pointer) override;
  void DragBegin(const Pointer& pointer) override;
  void Drag(const Pointer& pointer) override;
  void DragEnd(const Pointer& pointer) override;
  void Scroll(const Pointer& pointer, Vec2 steps) override;

 private:
  const Object& Window() const { return viewport ? *viewport : Owner(); }
  Vec2 Excess() const;  // how far the content stands beyond its end
  void MoveBy(Vec2 distance);
  void ReadBars();

  bool dragged = false;
  Vec2 velocity, grip, lastPosition, lastContent;
};

}  // namespace lumora
