#include "puzzle/pieces/plants/bush.h"

#include "puzzle/pieces/piece.h"

namespace lumora {

void BushView::CheckContent(ContentCheck& check) const { TemplateNeeds(check, *this).Triggers({"explode", "grow"}); }

void PlaySpawnBushAnimation::Play(const puzzle::SpawnNewBushViewResult& result, const Cue& cue) {
  constexpr double Growing = 0.5;
  const HeldPiece chip = cue.UnseenPiece(result.Chip, result.Position);
  if (!chip) return;
  const HeldPiece old = cue.TakePiece(result.Position);
  cue.view.GetSlotViewBySlot(result.Position)->Chip = chip.Get();

  cue.Insert(cue.Wait(Growing).OnStart([=, bush = cue.ViewAt<BushView>(result.Position)] {
    if (chip) chip->Owner().SetActive(true);
    if (bush) bush->PlayGrow();
  }));
  if (old) cue.Insert(tween::Scale(old->Owner(), 0, Growing).OnComplete([=] { old.Return(); }));
}

void PlayRemoveBushAnimation::Play(const puzzle::RemoveBushViewResult& result, const Cue& cue) {
  constexpr double Withering = 1.333;
  const Ref bush = cue.ViewAt<BushView>(result.Position);
  const HeldPiece piece = cue.TakePiece(result.Position);
  cue.Insert(cue.Wait(Withering)
                 .OnStart([=] {
                   if (bush) bush->PlayRemove();
                 })
                 .OnComplete([=] { piece.Return(); }));
}

void AddBush(Piece& piece) {
  piece.Views<BushView>();
  piece.Templates("Game/Plants", {"Bush"});
  piece.Builder<PlainPieceBuilder<puzzle::BushComponent, BushView>>();
  piece.Animations<PlaySpawnBushAnimation, PlayRemoveBushAnimation>();
}

}  // namespace lumora
