#include "modules/map_icons/map_icons_view.h"

namespace lumora {

void MapIconsView::Describe(Fields& fields) {
  fields("LeftSide", LeftSide);
  fields("RightSide", RightSide);
}

}  // namespace lumora
