#include "puzzle/pieces/obstacles/bubble.h"

#include "base/zembla_logger.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/effects/path_movement.h"

namespace lumora {

void BubbleView::Describe(Fields& fields) {
  AnimatedViewOf::Describe(fields);
  fields("pieceRootTransform", pieceRootTransform);
  fields("movementHelper", movementHelper);
}

void BubbleView::Spawn(Vec3 startPosition, Vec3 targetPosition) {
  if (movementHelper) movementHelper->Move(Owner(), startPosition, targetPosition, PathMovementView::Axis::z);
  Owner().SetActive(true);
}

void BubbleView::Pop() {
  if (movementHelper) movementHelper->Finish();
  Trigger("Pop");
}

void PlayAddBubbleAnimation::Play(const puzzle::AddBubbleViewResult& result, const Cue& cue) {
  constexpr double FormingTime = 1.333;
  const HeldPiece chip = cue.PieceAt(result.SlotPos);
  const Ref form = chip ? TakeEffect<BubbleFormView>(cue.view, chip.place) : nullptr;
  if (!form) return;
  cue.Insert([=] {
    ShowEffect(form);
    if (form && chip) chip->Container().SetParent(form->PieceRootTransform());
  });
  cue.batch.Insert(cue.start + FormingTime, [=, view = &cue.view] {
    if (const Ref bubble = chip ? TakeEffect<BubbleView>(*view, chip->Owner().Position()) : nullptr) {
      ShowEffect(bubble);
      chip->ViewCache.AddView(*bubble);
      chip->Container().SetParent(bubble->PieceRootTransform());
      chip->Straighten();
      bubble->Owner().SetParent(&chip->Owner(), Placement::World);
    }
    ReturnEffect(*view, form);
  });
}

void PlayRemoveBubbleAnimation::Play(const puzzle::RemoveBubbleViewResult& result, const Cue& cue) {
  constexpr double PoppingTime = 2;
  Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.SlotPos);
  const Ref bubble = slot ? slot->ViewCache.GetView<BubbleView>() : nullptr;
  if (!bubble) return ZemblaLogger::LogError("BubbleView null!!!");
  slot->ViewCache.RemoveView<BubbleView>();
  IScoreItem* goal = FindGoal<puzzle::BubbleCollectedTarget>(cue.view);
  if (goal && IsCollected(*goal)) goal = nullptr;

  cue.Insert(cue.Wait(0.05).OnStart([=, this, view = &cue.view, land = Landing(goal, result.ChipId)] {
    if (!bubble) return;
    if (land.goal) FlyToGoal(CopyOf(*bubble, *container, *view), land);
    bubble->Pop();
    DelayedCall(*view, PoppingTime, [=] { ReturnEffect(*view, bubble); });
  }));
}

void BubbleView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Field("pieceRootTransform", bool(pieceRootTransform)).Triggers({"Pop"});
}
void BubbleFormView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Field("pieceRootTransform", bool(pieceRootTransform));
}

void AddBubble(Piece& piece) {
  piece.Views<BubbleView, BubbleFormView, BubblePoolView>();
  piece.Templates("Game/Bubble", {"Bubble", "BubbleForm", "BubblePool"});
  piece.Builder<PlainSlotBuilder<puzzle::BubbleComponent, BubbleView>>();
  piece.Goal<puzzle::BubbleCollectedTarget>("Bubble");
  piece.Animations<PlayAddBubbleAnimation, PlayRemoveBubbleAnimation>();
}

}  // namespace lumora
