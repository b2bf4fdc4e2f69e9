#include "puzzle/pieces/magic/wishing_well.h"

#include "puzzle/features/magic/wishing_well.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void WishingWellView::Describe(Fields& fields) {
  AnimatedViewOf::Describe(fields);
  fields("dropTransform", dropTransform);
  fields("pieceRenderer", pieceRenderer);
}

void WishingWellDropView::OnAddToPool(Object& poolRoot) {
  Owner().SetLocalScale({1, 1, 1});
  IPoolable::OnAddToPool(poolRoot);
}

void WishingWellView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Triggers({"dunk", "dunkEnchanted"});
}

void AddWishingWell(Piece& piece) {
  piece.Views<WishingWellView, WishingWellDropView>();
  piece.Templates("Game/WishingWell", {"WishingWell", "Drop", "DropEnchanted"});
  piece.Builder<PlainSlotBuilder<puzzle::WishingWellComponent, WishingWellView>>();
  piece.Goal<puzzle::WishingWellDropCollectedTarget>("WishingWellDrop");
}

}  // namespace lumora
