#pragma once
#include <optional>

#include "engine/widgets/controls.h"

namespace lumora {

// A window onto a larger content, moved by dragging or by the wheel. Code may move the content by its anchored
// position, too. What reaches beyond the viewport is cut off. A finger may also begin on a button in front of the
// content, if that stands below this object.
class ScrollView final : public Component, public IPointerDrag, public IPointerScroll {
 public:
  Ref<Object> content;
  Ref<Object> viewport;  // none: its own object
  bool horizontal = false, vertical = true;
  float glide = 0.135f;                    // share of its speed that is left after one second; 0: stops at once
  float elasticity = 0.1f;                 // seconds to come back from beyond the end; 0: never goes beyond
  float wheelStep = 80;                    // units
  Ref<Slider> horizontalBar, verticalBar;  // 0 at the left and at the lower end
  BoundEvent<Vec2> onChanged;              // the new Position()

  // 0, 0 shows the lower left end of the content, 1, 1 the upper right.
  Vec2 Position() const;
  void SetPosition(Vec2 position);
  void StopGliding() { velocity = {}; }

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Enabled() override;
  void LateUpdate() override;
  bool Catch() override;
  void DragBegin(const Pointer& pointer) override;
  void Drag(const Pointer& pointer) override;
  void DragEnd(const Pointer& pointer) override;
  void Scroll(const Pointer& pointer, Vec2 steps) override;

 private:
  const Object& Window() const { return viewport ? *viewport : Owner(); }
  Vec2 Excess() const;  // how far the content stands beyond its end
  void MoveBy(Vec2 distance);
  void Glide(float seconds);
  void ReadBars();
  void ShowBars();

  std::optional<int> finger;  // that holds it: the last of several
  bool dragged = false;       // in this frame
  Vec2 velocity, grip, lastPosition, lastContent;
  Vec2 shownPosition;  // by the bars
};

}  // namespace lumora
