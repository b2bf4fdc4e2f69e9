#pragma once

#include "puzzle/core/board.h"
#include "puzzle/core/chip_matching.h"

namespace lumora::puzzle {

// Short questions about the piece in a cell, for features that look around themselves.

ChipMatching ColourAt(const Match3Slot* slot);  // None without a colour

// Whether the level collects pieces of this colour.
bool IsColourCollected(const Match3GameBoard& board, ChipMatching colour);
// Gives a piece all that a collected colour needs, as far as it is missing, or takes it away.
void MakeCollectable(Match3Chip& chip);
void MakeUncollectable(Match3Chip& chip);

}  // namespace lumora::puzzle
