#include "puzzle/pieces/obstacles/bubble.h"

#include "base/zembla_logger.h"
#include "puzzle/animations/goals/goals.h"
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

void PlayRemoveBubbleAnimation::Play(const puzzle::RemoveBubbleViewResult& result, const Cue& cue) {
  constexpr double PoppingTime = 2;
  const Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.SlotPos);
  const Ref bubble = slot ? slot->ViewCache.GetView<BubbleView>() : nullptr;
  if (!bubble) return ZemblaLogger::LogError("BubbleView null!!!");
  IScoreItem* goal = FindGoal<puzzle::BubbleCollectedTarget>(cue.view);
  const bool flies = goal && !IsCollected(*goal);

  cue.Insert(cue.Wait(0.05).OnStart([=, this, goal = Ref(goal), view = &cue.view, id = result.ChipId] {
    if (!bubble) return;
    if (flies && goal) FlyToGoal(CopyOf(*bubble, *container, *view), *goal, id);
    bubble->Pop();
    DelayedCall(*view, PoppingTime, [=] {
      if (bubble) view->Pool().PushToPool(bubble.Get());
    });
  }));
}

void BubbleView::CheckContent(ContentCheck& check) const { TemplateNeeds(check, *this).Triggers({"Pop"}); }

void AddBubble(Piece& piece) {
  piece.Views<BubbleView>();
  piece.Templates("Game/Bubble", {"Bubble"});
  piece.Builder<PlainSlotBuilder<puzzle::BubbleComponent, BubbleView>>();
  piece.Goal<puzzle::BubbleCollectedTarget>("Bubble");
  piece.Animations<PlayRemoveBubbleAnimation>();
}

}  // namespace lumora
