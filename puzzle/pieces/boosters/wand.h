#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/boosters/pre_game_boosters.h"
#include "puzzle/view/effects/effects.h"

// The magic wand.
namespace lumora {

struct SuperGlintWandEffect final : PlainEffectView<SuperGlintWandEffect> {
  static constexpr const char* POOL_KEY = "SuperGlintWandEffect";
};

// It sweeps from the upper right corner to the left, and enchants column after column. Its times count from the start
// of the batch, and hold for a board of `fieldWidth` columns whatever the real one has.
class PlayMagicWand final : public Animation<puzzle::MagicWandResult> {
 public:
  static constexpr double wandIntroAnimationLength = 0.47, crossScreenAnimationLength = 4;

 private:
  void Play(const puzzle::MagicWandResult& sweep, const Cue& cue) override;
};

}  // namespace lumora
