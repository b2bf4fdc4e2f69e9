#pragma once
#include "puzzle/animations/animation.h"

namespace lumora {

// The views of a piece before and after it has turned into another. Both are empty when the cell showed nothing.
struct Replacement {
  HeldPiece old, fresh;

  // --- for a change that is gradual
  void ShowFresh() const;  // in front of the old ones
  Tween ShrinkOld(double seconds) const;
};

// A piece turns into another. The cell has the new one at once, but for so many seconds from the result's start the old
// views are seen in its place, wherever it falls. Then they go back to the pool; sooner, when the new piece bursts.
Replacement ReplacePiece(const Cue& cue, Vec2Int slot, const puzzle::Match3Chip* by, double seconds);

}  // namespace lumora
