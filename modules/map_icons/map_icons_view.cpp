#include "modules/map_icons/map_icons_view.h"

#include "engine/objects/world.h"
#include "ui/hud/hud_view_manager.h"

namespace lumora {

void MapIconsView::Describe(Fields& fields) {
  fields("LeftSide", LeftSide);
  fields("RightSide", RightSide);
}

void MapIconsView::LateUpdate() {
  if (!hud) hud = GetWorld().First<HudViewManager>();
  for (const auto& side : {LeftSide, RightSide})
    if (auto* group = side->Get<HudGroup>()) group->isShown = hud && hud->ShowsButtons();
}

}  // namespace lumora
