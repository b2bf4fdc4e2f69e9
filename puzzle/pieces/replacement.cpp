#include "puzzle/pieces/replacement.h"

#include "puzzle/pieces/aimed_piece.h"

namespace lumora {

void Replacement::ShowFresh() const {
  if (!fresh || fresh->ChipId != freshId || fresh->Owner().IsActiveSelf()) return;
  fresh->Owner().SetActive(true);
  if (auto* piece = fresh->ViewCache.GetView<RegularPieceView>(); piece && piece->HasBurst()) piece->StartPlayDestroy();
}

Tween Replacement::ShrinkOld(double seconds) const {
  const auto shrink = [chip = old, id = oldId](float progress) {
    if (chip->ChipId == id) chip->Owner().SetLocalScale(Vec3(1, 1, 1) * (1 - progress));
  };
  return old->GetWorld().Use<Tweens>().Make(seconds, old.Get(), [=] { return shrink; });
}

Replacement ReplacePiece(const Cue& cue, Vec2Int slot, const puzzle::Match3Chip* by, double seconds) {
  const Ref old = cue.ChipAt(slot);
  const Ref fresh = old ? cue.view.CreateMatch3ChipView(by, cue.view.FieldLayer(), slot) : nullptr;
  if (!fresh) return {};
  fresh->Owner().SetActive(false);
  cue.view.GetSlotViewBySlot(slot)->Chip = fresh;
  const Replacement views{old, fresh, old->ChipId, fresh->ChipId};

  const auto reveal = [=, view = &cue.view] {
    ReturnToPool(*view, old, views.oldId);
    views.ShowFresh();
  };
  const auto follow = [=, piece = AimedPiece(cue, slot)] {
    constexpr Vec3 Behind{0, 0, 0.1f};
    if (!piece.StillThere()) return reveal();
    if (old && old->ChipId == views.oldId) old->Owner().SetPosition(fresh->Owner().Position() + Behind);
  };
  cue.Insert(cue.Wait(seconds).OnUpdate(follow).OnComplete(reveal));
  return views;
}

}  // namespace lumora
