#include "puzzle/animations/animation.h"

namespace lumora {

ChipViewContainer* Cue::ChipAt(Vec2Int slot) const {
  const Match3SlotView* slotView = view.GetSlotViewBySlot(slot);
  return slotView ? slotView->Chip.Get() : nullptr;
}

HeldPiece Cue::TakePiece(Vec2Int slot) const {
  const HeldPiece piece = PieceAt(slot);
  if (!piece) return piece;
  Match3SlotView& cell = *view.GetSlotViewBySlot(slot);
  cell.Taken = std::exchange(cell.Chip, nullptr);
  return piece;
}

HeldPiece Cue::HitPiece(Vec2Int slot) const {
  const Match3SlotView* cell = view.GetSlotViewBySlot(slot);
  return {view, cell ? (cell->Chip ? cell->Chip : cell->Taken).Get() : nullptr, slot};
}

HeldPiece Cue::UnseenPiece(const puzzle::Match3Chip* chip, Vec2Int slot) const {
  ChipViewContainer* views = view.CreateMatch3ChipView(chip, view.FieldLayer(), slot);
  if (views) views->Owner().SetActive(false);
  return {view, views, slot};
}

Tween MoveTo(const Match3SlotView& cell, Object& piece, double seconds, float above) {
  return tween::MoveLocal(piece, piece.Parent()->ToLocal(cell.Owner().Position()) + Vec3(0, above), seconds);
}

Tween CreateAndStoreNewSequence(const IAnimatableView& view) {
  return view.GetWorld().Use<Tweens>().Timeline().LivesWith(view.FieldLayer());
}
Tween DelayedCall(const IAnimatableView& view, double seconds, std::function<void()> call) {
  return view.GetWorld().Use<Tweens>().Call(seconds, std::move(call)).LivesWith(view.FieldLayer());
}

}  // namespace lumora
