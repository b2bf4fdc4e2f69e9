#include "puzzle/pieces/magic/dragon.h"

#include "puzzle/features/obstacles/dragon.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void DragonView::Describe(Fields& fields) {
  AnimatedViewOf::Describe(fields);
  fields("coinReference", coinReference);
}

void AddDragon(Piece& piece) {
  piece.Views<DragonView, DragonCoinView>();
  piece.Templates("Game/Dragon", {"Dragon", "DragonCoin"});
  piece.Builder<PlainPieceBuilder<puzzle::DragonComponent, DragonView>>();
  piece.Goal<puzzle::DragonCoinCollectedTarget>("DragonCoin");
}

}  // namespace lumora
