#include "puzzle/animations/board/hints.h"

#include "engine/services/container.h"
#include "framework/contracts/views.h"
#include "puzzle/view/board/chip_views.h"

namespace lumora {

void HintResultAnimation::Play(const puzzle::HintResult& hint, const Cue& cue) {
  std::vector<Hinted> move;
  for (const Vec2Int slot : hint.HintSlots)
    if (const ChipViewContainer* chip = cue.ChipAt(slot)) move.push_back({slot, chip->ChipId});
  if (!move.empty() && move == previousWorstMove) return;

  previousWorstMove = std::move(move);
  delayedHint.Kill();
  StopHint();
  if (hint.HintSlots.empty()) return;
  cue.Insert([this, wait = cue.start + Patience, view = &cue.view] {
    delayedHint = DelayedCall(*view, wait, [=, this] { PlayHint(*view); });
  });
}

// A wave runs through them from one corner to the other.
void HintResultAnimation::PlayHint(const IAnimatableView& view) {
  for (const auto [slot, chipId] : previousWorstMove) {
    const ChipViewContainer* chip = view.GetSlotViewBySlot(slot)->Chip.Get();
    RegularPieceView* piece = chip ? chip->Owner().InChildren<RegularPieceView>() : nullptr;
    if (!piece) continue;
    piece->StartPlayHint(-0.1f * static_cast<float>(slot.X + slot.Y));
    hintChips.push_back(piece);
  }
}

void HintResultAnimation::StopHint() {
  for (const Ref<RegularPieceView>& piece : std::exchange(hintChips, {}))
    if (piece) piece->StopPlayHint();
}

void SingleChipPressPlay::Inject(Injector& needs) { needs.Optional(audioManager); }

void SingleChipPressPlay::Play(const puzzle::AnimateSingleChipResult& press, const Cue& cue) {
  const ChipViewContainer* chip = cue.ChipAt(press.SlotPos);
  if (!chip) return;
  if (audioManager) audioManager->PlaySound("Chip_NonTap");
  if (auto* piece = chip->ViewCache.GetView<RegularPieceView>()) return piece->PlayPressSingleChip();
  if (auto* other = chip->ViewCache.GetViewWithDerivedTypes<IPressable>()) other->PlayPress();
}

}  // namespace lumora
