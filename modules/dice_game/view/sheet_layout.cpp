/*
 * Turns an item's index into a column (i / rows) and a row (i % rows), setting x and width in one
 * pass and y and height in the other.
 */
#include "modules/dice_game/view/sheet_layout.h"

namespace lumora::yatzy {

void SheetLayout::Describe(Fields& fields) {
  LayoutGroup::Describe(fields);
  fields("spacing", spacing);
}

void SheetLayout::Arrange(bool horizontal) {
  const std::vector<Object*> items = Items();
  // Rounds up, so five items give three rows, and the second column holds two.
  const size_t rows = (items.size() + 1) / 2;
  const Rect space = Owner().GetRect();
  const float width = (space.width - padding.left - padding.right - spacing.x) / 2;
  const float height = (space.height - padding.top - padding.bottom + spacing.y) / static_cast<float>(rows) - spacing.y;
  for (size_t i = 0; i < items.size(); ++i)
    if (horizontal) {
      PlaceX(*items[i], padding.left + static_cast<float>(i / rows) * (width + spacing.x), width);
    } else {
      PlaceY(*items[i], padding.top + static_cast<float>(i % rows) * (height + spacing.y), height);
    }
}

}  // namespace lumora::yatzy
