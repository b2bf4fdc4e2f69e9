#pragma once
#include "puzzle/view/effects/effects.h"

// The arrow and the volley of arrows.
namespace lumora {

struct ArrowShot final : PlainEffectView<ArrowShot> {
  static constexpr const char* POOL_KEY = "ArrowShot";
};

}  // namespace lumora
