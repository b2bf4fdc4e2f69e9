#include "puzzle/pieces/obstacles/radio.h"

#include "puzzle/animations/goals/flights.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/effects/path_movement.h"

namespace lumora {

void RadioChipView::PlayCollect() {
  if (animator) animator->SetTrigger("collect");
}

void NoteView::Describe(Fields& fields) {
  fields("movemantObject", movemantObject);
  fields("movementHelper", movementHelper);
  fields("startPlayFlyAnimation", StartPlayFlyAnimation);
  fields("finishFlyAnimation", FinishFlyAnimation);
  fields.Operation("MoveToScorePanel", &NoteView::MoveToScorePanel);
}

void NoteView::PlayFlyAnimation(Vec3 startPosition, std::optional<Vec3> panelPosition,
                                std::function<void()> onComplete) {
  scorePanelPosition = panelPosition;
  complete = std::move(onComplete);
  Owner().SetPosition(startPosition);
  if (StartPlayFlyAnimation.bound.calls.empty()) return MoveToScorePanel();
  StartPlayFlyAnimation.Fire();
}

void NoteView::MoveToScorePanel() {
  FinishFlyAnimation.Fire();
  auto whenThere = std::exchange(complete, {});
  if (!scorePanelPosition || !movementHelper) {
    if (whenThere) whenThere();
    return;
  }
  Object& flying = movemantObject ? *movemantObject : Owner();
  movementHelper->Move(flying, flying.Position(), *scorePanelPosition, PathMovementView::Axis::z, {},
                       std::move(whenThere));
}

void PlayActivateRadioAnimation::Play(const puzzle::RadioActivatedViewResult& result, const Cue& cue) {
  const Ref radio = cue.ViewAt<RadioChipView>(result.RadioPosition);
  if (!radio) return;
  const Landing land(FindGoal<puzzle::RadioNoteCollectedTarget>(cue.view), result.ChipId);
  const Vec3 from = cue.view.SlotPositionToWorldPosition(result.RadioPosition);
  std::optional<Vec3> to;
  if (land.goal && !IsCollected(*land.goal)) to = land.goal->GetTransform().Position();

  cue.Insert([=, view = &cue.view] {
    if (radio) radio->PlayCollect();
    auto* note = view->Pool().GetFromPool<NoteView>(NoteView::POOL_KEY);
    if (!note) return;
    note->Owner().SetParent(&view->EffectLayer());
    note->PlayFlyAnimation(from, to, [=] {
      land();
      view->Pool().PushToPool(note);
    });
  });
}

void RadioChipView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Children({"Base"}).Triggers({"collect"});
}

void AddRadio(Piece& piece) {
  piece.Views<RadioChipView, NoteView>();
  piece.Templates("Game/Radio", {"Radio", "Note"});
  piece.Builder<PlainPieceBuilder<puzzle::RadioComponent, RadioChipView>>();
  piece.Goal<puzzle::RadioNoteCollectedTarget>("RadioNote");
  piece.Animations<PlayActivateRadioAnimation>();
}

}  // namespace lumora
