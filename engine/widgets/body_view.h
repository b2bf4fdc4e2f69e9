#pragma once
#include "engine/widgets/canvas.h"

namespace lumora {

// Shows the bodies below its object as a part of its canvas: they lie in front of what comes before it, fade with its
// groups and are cut by clip areas. No camera sees them. They keep their own units, so scale an object between.
class BodyView final : public Graphic {
 public:
  void LateUpdate() override;
  void Draw(DrawList& list, const Color& shade, float scale) override;
};

}  // namespace lumora
