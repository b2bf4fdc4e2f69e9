#include "puzzle/animations/held_piece.h"

#include "puzzle/animations/animation.h"
#include "puzzle/view/board/chip_views.h"

namespace lumora {

HeldPiece::HeldPiece(IAnimatableView& view, ChipViewContainer* chip, Vec2Int slot)
    : place(view.SlotPositionToWorldPosition(slot)), view(&view), chip(chip), id(chip ? chip->ChipId : -1) {}

ChipViewContainer* HeldPiece::StillThere() const {
  const auto* piece = Get() ? chip->ViewCache.GetView<RegularPieceView>() : nullptr;
  return piece && piece->HasBurst() ? nullptr : Get();
}

void HeldPiece::Return() const {
  if (Get()) view->DestroyMatch3ChipView(Get());
}

void HeldPiece::ReturnAfter(double seconds) const {
  if (Get()) DelayedCall(*view, seconds, [*this] { Return(); });
}

}  // namespace lumora
