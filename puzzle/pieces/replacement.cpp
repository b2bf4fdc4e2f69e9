#include "puzzle/pieces/replacement.h"

#include "puzzle/pieces/aimed_piece.h"

namespace lumora {

void ReplacePiece(const Cue& cue, Vec2Int slot, const puzzle::Match3Chip* by, double seconds) {
  const Ref old = cue.ChipAt(slot);
  const Ref fresh = old ? cue.view.CreateMatch3ChipView(by, cue.view.FieldLayer(), slot) : nullptr;
  if (!fresh) return;
  fresh->Owner().SetActive(false);
  cue.view.GetSlotViewBySlot(slot)->Chip = fresh;

  const auto reveal = [=, view = &cue.view, id = fresh->ChipId, oldId = old->ChipId] {
    ReturnToPool(*view, old, oldId);
    if (!fresh || fresh->ChipId != id || fresh->Owner().IsActiveSelf()) return;
    fresh->Owner().SetActive(true);
    if (auto* piece = fresh->ViewCache.GetView<RegularPieceView>(); piece && piece->HasBurst())
      piece->StartPlayDestroy();
  };
  const auto follow = [=, piece = AimedPiece(cue, slot), oldId = old->ChipId] {
    if (!piece.StillThere()) return reveal();
    if (old && old->ChipId == oldId) old->Owner().SetPosition(fresh->Owner().Position());
  };
  cue.Insert(cue.Wait(seconds).OnUpdate(follow).OnComplete(reveal));
}

}  // namespace lumora
