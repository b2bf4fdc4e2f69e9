#pragma once
#include "puzzle/view/effects/effects.h"

// The magic wand.
namespace lumora {

struct SuperGlintWandEffect final : PlainEffectView<SuperGlintWandEffect> {
  static constexpr const char* POOL_KEY = "SuperGlintWandEffect";
};

}  // namespace lumora
