#include "puzzle/pieces/replacement.h"

#include "puzzle/view/board/chip_views.h"

namespace lumora {

void Replacement::ShowFresh() const {
  if (!fresh || fresh->Owner().IsActiveSelf()) return;
  fresh->Owner().SetActive(true);
  if (auto* piece = fresh->ViewCache.GetView<RegularPieceView>(); piece && piece->HasBurst()) piece->StartPlayDestroy();
}

Tween Replacement::ShrinkOld(double seconds) const {
  const auto shrink = [piece = old](float progress) {
    if (piece) piece->Owner().SetLocalScale(Vec3(1, 1, 1) * (1 - progress));
  };
  return old->GetWorld().Use<Tweens>().Make(seconds, old.Get(), [=] { return shrink; });
}

Replacement ReplacePiece(const Cue& cue, Vec2Int slot, const puzzle::Match3Chip* by, double seconds) {
  const HeldPiece old = cue.PieceAt(slot), fresh = old ? cue.UnseenPiece(by, slot) : HeldPiece();
  if (!fresh) return {};
  cue.view.GetSlotViewBySlot(slot)->Chip = fresh.Get();
  const Replacement views{old, fresh};

  const auto reveal = [=] {
    old.Return();
    views.ShowFresh();
  };
  const auto follow = [=] {
    constexpr Vec3 Behind{0, 0, 0.1f};
    if (!fresh.StillThere()) return reveal();
    if (old) old->Owner().SetPosition(fresh->Owner().Position() + Behind);
  };
  cue.Insert(cue.Wait(seconds).OnUpdate(follow).OnComplete(reveal));
  return views;
}

}  // namespace lumora
