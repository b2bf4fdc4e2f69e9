#include "puzzle/pieces/magic/magic_carpet.h"

#include "puzzle/features/magic/magic_carpet.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void MagicCarpetView::SetSortingLayer(SortingLayer layer) {
  for (Renderer* renderer : Owner().All<Renderer>(Include::Inactive)) renderer->sortingLayer = layer;
}
void MagicCarpetView::OnRemoveFromPool() {
  AnimatedViewOf::OnRemoveFromPool();
  Reset();
}

void MagicCarpetView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Triggers({"TakeOff", "Landing", "Collect", "Reset"});
}

void AddMagicCarpet(Piece& piece) {
  piece.Views<MagicCarpetView>();
  piece.Templates("Game/MagicCarpet", {"MagicCarpet"});
  piece.Builder<PlainSlotBuilder<puzzle::MagicCarpetComponent, MagicCarpetView>>();
  piece.Goal<puzzle::MagicCarpetCollectedTarget>("MagicCarpet");
}

}  // namespace lumora
