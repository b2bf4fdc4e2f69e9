#include "puzzle/animations/board/groups.h"

#include "puzzle/view/board/chip_views.h"

namespace lumora {

void PlayDestroyGroupAnimation::Play(const puzzle::DestroyGroupViewResult& group, const Cue& cue) {
  const Match3SlotView& target = *cue.view.GetSlotViewBySlot(group.BonusPosition);
  Tween all = cue.Timeline();
  for (const Vec2Int slot : group.ChipsPositions) {
    const HeldPiece chip = cue.TakePiece(slot);
    if (!chip) continue;
    Tween piece = cue.Timeline();
    piece.Append(MoveTo(target, chip->Owner(), cue.duration).With(Ease::InBack));
    piece.Append(tween::Scale(chip->Owner(), 0, cue.duration));
    piece.OnComplete([=] { chip.Return(); });
    all.Insert(0, piece);
  }
  cue.Insert(all);
}

void PlayGroupUpdatedAnimation::Play(const puzzle::GroupUpdatedViewResult& group, const Cue& cue) {
  using enum RegularPieceView::IndicatorType;
  constexpr RegularPieceView::IndicatorType Marks[] = {Regular, Rocket, Bomb, ColorBomb};  // of each GroupBonus
  const ChipViewContainer* chip = cue.ChipAt(group.SlotPos);
  const Ref piece = chip ? chip->ViewCache.GetView<RegularPieceView>() : nullptr;
  if (!piece) return;
  const auto mark = Marks[static_cast<size_t>(group.Bonus)];
  cue.Insert([=, turned = mark == Rocket && group.HorizontalRocket] {
    if (piece) piece->UpdateIndicator(mark, turned);
  });
}

}  // namespace lumora
