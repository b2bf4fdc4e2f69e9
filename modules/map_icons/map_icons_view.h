#pragma once
#include "ui/hud/hud_group.h"

namespace lumora {

class HudViewManager;

// Two rails for icons, at the sides of the map. They come and go with the buttons of the HUD.
class MapIconsView final : public Component {
 public:
  Ref<Object> LeftSide, RightSide;  // as high as their icons

  void Describe(Fields& fields) override;
  void LateUpdate() override;

 private:
  Ref<HudViewManager> hud;
};

}  // namespace lumora
