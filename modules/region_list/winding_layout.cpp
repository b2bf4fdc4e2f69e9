#include "modules/region_list/winding_layout.h"

namespace lumora {

void WindingLayout::Describe(Fields& fields) {
  LayoutGroup::Describe(fields);
  fields("cellSize", cellSize);
  fields("columns", columns);
}

float WindingLayout::PreferredHeight() {
  const int rows = (static_cast<int>(Items().size()) + columns - 1) / columns;
  return padding.top + static_cast<float>(rows) * cellSize.y + padding.bottom;
}

void WindingLayout::ArrangeWidths() {
  int index = 0;
  for (Object* const item : Items()) {
    const int row = index / columns, place = index % columns;
    const int column = row % 2 == 0 ? place : columns - 1 - place;
    PlaceX(*item, padding.left + static_cast<float>(column) * cellSize.x, cellSize.x);
    ++index;
  }
}

void WindingLayout::ArrangeHeights() {
  int index = 0;
  for (Object* const item : Items()) {
    PlaceY(*item, padding.top + static_cast<float>(index / columns) * cellSize.y, cellSize.y);
    ++index;
  }
}

}  // namespace lumora
