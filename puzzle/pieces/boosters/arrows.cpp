#include "puzzle/pieces/boosters/arrows.h"

#include "puzzle/pieces/piece.h"

namespace lumora {

void AddArrows(Piece& piece) { piece.Views<ArrowShot>(); }

}  // namespace lumora
