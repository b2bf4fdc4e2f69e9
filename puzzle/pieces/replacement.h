#pragma once
#include "puzzle/animations/animation.h"

namespace lumora {

// A piece turns into another. The cell has the new one at once, but for so many seconds from the result's start the old
// views are seen in its place, wherever it falls. Then they go back to the pool; sooner, when the new piece bursts.
void ReplacePiece(const Cue& cue, Vec2Int slot, const puzzle::Match3Chip* by, double seconds);

}  // namespace lumora
