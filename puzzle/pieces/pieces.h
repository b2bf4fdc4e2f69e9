#pragma once
#include "puzzle/view/piece_table.h"

namespace lumora {

const PieceTable& AllPieces();

// Every view of the board and of its pieces that scenes and templates name.
void AddBoardViewClasses(ClassTable& classes);

}  // namespace lumora
