#pragma once
#include "engine/widgets/layout.h"

namespace lumora {

// Lays out its children in rows that wrap at its width, or in columns that wrap at its height, and grows to hold them
// all: rows downward, columns to the right. Unused in this game.
class SimpleGrid final : public LayoutGroup {
 public:
  bool horizontalMode = false;  // columns
  Vec2 Spacing;

  void Describe(Fields& fields) override;
  float PreferredWidth() override { return -1; }
  float PreferredHeight() override { return -1; }
  void ArrangeWidths() override { Arrange(); }
  void ArrangeHeights() override { Arrange(); }

 private:
  void Arrange();
};

}  // namespace lumora
