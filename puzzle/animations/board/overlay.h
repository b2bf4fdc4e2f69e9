#pragma once
#include <span>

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

// Stands beside a Match3Controller. A tap on a dark cell is an ordinary move and leaves arrow or bomb armed: that move,
// and the end of the level, are seen in full light. Afterwards the pieces that now lie in the armed cells are bright.
class OverlayKeeper final : public Component {
 public:
  void Describe(Fields&) override {}
  void Update() override;

 private:
  bool isInMove = false;
};

// --- for everything that darkens the board

void LiftAboveOverlay(const IAnimatableView& view,
                      std::span<const Vec2Int> slots);  // only what is on them stays bright
void LowerFromOverlay(const IAnimatableView& view);     // all that was lifted

// They take the place of what the overlay did before.
Tween Darken(Image& overlay, std::function<void()> atStart = {});
Tween Lighten(Image& overlay, std::function<void()> atEnd = {});

}  // namespace lumora
