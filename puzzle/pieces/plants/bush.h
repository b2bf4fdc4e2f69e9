#pragma once
#include "puzzle/view/board/animated_view.h"

// Bushes, which spread over the board.
namespace lumora {

struct BushView final : AnimatedViewOf<BushView> {
  static constexpr const char* POOL_KEY = "Bush";
  void PlayRemove() { Trigger("explode"); }
  void PlayGrow() { Trigger("grow"); }
  void CheckContent(ContentCheck& check) const override;
};

}  // namespace lumora
