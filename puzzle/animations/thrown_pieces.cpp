#include "puzzle/animations/thrown_pieces.h"

#include "puzzle/animations/goals.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/view/feature_views.h"

namespace lumora {
void PlayActivateRadioAnimation::Play(const puzzle::RadioActivatedViewResult& result, const Cue& cue) {
  const Ref radio = cue.ViewAt<RadioChipView>(result.RadioPosition);
  if (!radio) return;
  const Ref goal = FindGoal<puzzle::RadioNoteCollectedTarget>(cue.view);
  const Vec3 from = cue.view.SlotPositionToWorldPosition(result.RadioPosition);
  std::optional<Vec3> to;
  if (goal && goal->GetCurrentScore() < goal->GetTargetScore()) to = goal->GetTransform().Position();

  cue.Insert([=, view = &cue.view, id = result.ChipId] {
    if (radio) radio->PlayCollect();
    auto* note = view->Pool().GetFromPool<NoteView>(NoteView::POOL_KEY);
    if (!note) return;
    note->Owner().SetParent(&view->EffectLayer());
    note->PlayFlyAnimation(from, to, [=] {
      if (goal) goal->ConfirmSetScore(id);
      view->Pool().PushToPool(note);
    });
  });
}

void PlayBubbleGeneration::Play(const puzzle::GenerateBubbleViewResult& result, const Cue& cue) {
  const Ref generator = cue.ViewAt<BubbleGeneratorView>(result.BubbleGeneratorPosition);
  Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.NewBubblePosition);
  if (!generator || !slot) return;
  puzzle::BubbleComponent component;  // only its class matters
  cue.view.CreateSlotComponentView(component, *slot, result.NewBubblePosition);
  const Ref bubble = slot->Owner().InChildren<BubbleView>();
  if (!bubble) return;
  slot->ViewCache.AddView(*bubble);
  bubble->Hide();

  cue.Insert(cue.Wait(cue.duration).OnStart([=, from = generator->Owner().Position(), to = bubble->Owner().Position()] {
    if (generator) generator->PlayGenerateBubble();
    if (bubble) bubble->Spawn(from, to);
  }));
}

void PlayTicketGeneration::Play(const puzzle::GenerateTicketViewResult& result, const Cue& cue) {
  Match3SlotView& slot = *cue.view.GetSlotViewBySlot(result.NewTicketPosition);
  const Vec3 to = slot.Owner().Position();
  cue.view.DestroyMatch3ChipView(std::exchange(slot.Chip, nullptr).Get());
  const Ref generator = cue.ViewAt<TicketGeneratorView>(result.TicketGeneratorPosition);
  if (!generator) return;

  const Vec3 from = generator->Owner().Position();
  slot.Chip = cue.view.CreateMatch3ChipView(result.Match3chip, cue.view.FieldLayer(), result.NewTicketPosition);
  const Ref ticket = slot.Chip ? slot.Chip->Owner().InChildren<TicketBlockerChipView>() : nullptr;
  if (!ticket) return;
  ticket->Owner().SetPosition(from);
  ticket->Hide();
  cue.Insert([=] {
    if (generator) generator->PlayGenerateTicket();
    if (ticket) ticket->Spawn(from, to);
  });
}

}  // namespace lumora
