#include "puzzle/pieces/obstacles/net.h"

#include "puzzle/pieces/piece.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {

void Net::Clear() {
  if (animator) animator->SetEnabled(true);
  Play("Clear");
}

void Net::CheckContent(ContentCheck& check) const { TemplateNeeds(check, *this).States({"Clear"}); }

void PlayNetAnimation::Play(const puzzle::NetAnimationResult& result, const Cue& cue) {
  Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.Slot);
  const Ref net = slot ? slot->ViewCache.GetView<Net>() : nullptr;
  if (!net) return;
  slot->ViewCache.RemoveView<Net>();
  cue.Insert([=] {
    if (net) net->Clear();
  });
  cue.batch.Insert(cue.start + animationDuration, [=, view = &cue.view] { ReturnEffect(*view, net); });
}

void AddNet(Piece& piece) {
  piece.Views<Net>();
  piece.Templates("Game/Net", {"Net"});
  piece.Builder<PlainSlotBuilder<puzzle::NetComponent, Net>>();
  piece.Animations<PlayNetAnimation>();
}

}  // namespace lumora
