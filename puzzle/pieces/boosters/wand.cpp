#include "puzzle/pieces/boosters/wand.h"

#include "puzzle/pieces/piece.h"

namespace lumora {

void AddWand(Piece& piece) { piece.Views<SuperGlintWandEffect>(); }

}  // namespace lumora
