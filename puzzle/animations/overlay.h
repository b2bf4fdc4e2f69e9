#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/features/boosters/booster.h"

namespace lumora {

// While a booster is aimed, the board darkens around the pieces that it may hit.
class PlaySlotsOverlay final : public Animation<puzzle::SlotsOverlayResult> {
 public:
  static constexpr float fadeAlpha = 0.6f;
  static constexpr double FadeTime = 0.6;

 private:
  void Play(const puzzle::SlotsOverlayResult& overlay, const Cue& cue) override;
};

// Both begin at this time after the next frame, whatever the batch does.
void FadeOverlay(IAnimatableView& view, std::span<const Vec2Int> lifted, double start);
void UnfadeOverlay(IAnimatableView& view, double start);

}  // namespace lumora
