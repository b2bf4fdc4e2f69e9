#pragma once

#include <string>

#include "puzzle/core/board/board.h"

namespace lumora::puzzle {

// The board as text, top row first, with rows and columns numbered. Every cell has three letters: what the piece is,
// how strong or which way, and what lies on the cell. Below stands what the special letters mean.
std::string BoardText(const Match3GameBoard& board, bool inColour);

}  // namespace lumora::puzzle
