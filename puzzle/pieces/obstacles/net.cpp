#include "puzzle/pieces/obstacles/net.h"

#include "puzzle/features/obstacles/net.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void AddNet(Piece& piece) {
  piece.Views<Net>();
  piece.Templates("Game/Net", {"Net"});
  piece.Builder<PlainSlotBuilder<puzzle::NetComponent, Net>>();
}

}  // namespace lumora
