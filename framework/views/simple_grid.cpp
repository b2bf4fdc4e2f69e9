#include "framework/views/simple_grid.h"

#include <algorithm>
#include <vector>

namespace lumora {

void SimpleGrid::Describe(Fields& fields) {
  LayoutGroup::Describe(fields);
  fields("horizontalMode", horizontalMode);
  fields("Spacing", Spacing);
}

// "Along" a line its items follow each other; the lines lie side by side "across".
void SimpleGrid::Arrange() {
  const bool columns = horizontalMode;
  const Vec2 size = Owner().GetRect().Size();
  const float room = columns ? size.y : size.x;
  const float before = columns ? padding.top : padding.left, after = columns ? padding.bottom : padding.right;
  const float gap = columns ? Spacing.y : Spacing.x, lineGap = columns ? Spacing.x : Spacing.y;
  const float share = columns ? 1 - AlignY(alignment) : AlignX(alignment);  // of the free room, before the line

  struct Placed {
    Object* item;
    float along;
    Vec2 size;
  };
  std::vector<Placed> line;
  float along = before, across = columns ? padding.left : padding.top, thickness = 0;
  const auto endLine = [&] {
    const float shift = (gap + room - along - before) * share;
    for (const Placed& placed : line) {
      PlaceX(*placed.item, columns ? across : placed.along + shift, placed.size.x);
      PlaceY(*placed.item, columns ? placed.along + shift : across, placed.size.y);
    }
    line.clear();
  };
  for (Object* item : Items()) {
    const Vec2 itemSize = item->GetRect().Size();
    const float length = columns ? itemSize.y : itemSize.x;
    if (room < along + gap + length + after && !line.empty()) {
      endLine();
      across += thickness + lineGap;
      along = before;
      thickness = 0;
    }
    thickness = std::max(thickness, columns ? itemSize.x : itemSize.y);
    line.push_back({item, along, itemSize});
    along += gap + length;
  }
  endLine();

  const float needed = across + thickness + (columns ? padding.left : padding.bottom);
  const float growth = needed - (columns ? size.x : size.y);
  if (growth == 0) return;
  Owner().SetSize(columns ? Vec2(needed, size.y) : Vec2(size.x, needed));
  Owner().SetAnchoredPosition(Owner().GetPlace().position + (columns ? Vec2(growth / 2, 0) : Vec2(0, -growth / 2)));
}

}  // namespace lumora
