#pragma once
#include "engine/widgets/layout.h"

namespace lumora {

// Cells along a road that turns at the end of each row: the first row runs to the right, the next one back.
class WindingLayout final : public LayoutGroup {
 public:
  Vec2 cellSize{100, 100};
  int columns = 5;

  void Describe(Fields& fields) override;
  float PreferredWidth() override { return static_cast<float>(columns) * cellSize.x; }
  float PreferredHeight() override;
  void ArrangeWidths() override;
  void ArrangeHeights() override;
};

}  // namespace lumora
