#pragma once
#include "engine/widgets/layout.h"

namespace lumora::yatzy {

// Fills two columns one after the other with cells of one size, which together take all of the space.
class SheetLayout final : public LayoutGroup {
 public:
  Vec2 spacing;

  void Describe(Fields& fields) override;
  float PreferredWidth() override { return -1; }
  float PreferredHeight() override { return -1; }
  void ArrangeWidths() override { Arrange(true); }
  void ArrangeHeights() override { Arrange(false); }

 private:
  void Arrange(bool horizontal);
};

}  // namespace lumora::yatzy
