#include "puzzle/pieces/plants/bush.h"

#include "puzzle/features/obstacles/bush.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void BushView::CheckContent(ContentCheck& check) const { TemplateNeeds(check, *this).Triggers({"explode", "grow"}); }

void AddBush(Piece& piece) {
  piece.Views<BushView>();
  piece.Templates("Game/Plants", {"Bush"});
  piece.Builder<PlainPieceBuilder<puzzle::BushComponent, BushView>>();
}

}  // namespace lumora
