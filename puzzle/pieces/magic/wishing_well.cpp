#include "puzzle/pieces/magic/wishing_well.h"

#include "puzzle/animations/goals/flights.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/effects/effects.h"

namespace lumora {

void WishingWellView::Describe(Fields& fields) {
  AnimatedViewOf::Describe(fields);
  fields("dropTransform", dropTransform);
  fields("pieceRenderer", pieceRenderer);
}

void WishingWellDropView::OnAddToPool(Object& poolRoot) {
  Owner().SetLocalScale({1, 1, 1});
  IPoolable::OnAddToPool(poolRoot);
}

void WishingWellView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Field("pieceRenderer", bool(pieceRenderer)).Triggers({"dunk", "dunkEnchanted"});
}

static void ReleaseDrop(const IAnimatableView& view, Vec3 place, bool isEnchanted, const Landing& land) {
  const Ref drop = TakeEffect<WishingWellDropView>(view, place, WishingWellDropView::Key(isEnchanted));
  if (!drop) return;
  ShowEffect(drop);
  Object& flying = drop->Owner();
  const Tween flight = CreateAndStoreNewSequence(view);
  if (land.goal) {
    flight.Insert(0, tween::Move(flying, land.goal->GetTransform().Position(), 0.5).With(Ease::Linear));
    flight.Insert(0, tween::Scale(flying, 0.5f, 0.5).With(Ease::Linear));
  } else {
    flight.Insert(0, tween::Scale(flying, 0, 0.35));
  }
  flight.OnComplete([=, &view] {
    ReturnEffect(view, drop);
    land();
  });
}

void PlayDropCollectedAnimation::Play(const puzzle::DropCollectedViewResult& result, const Cue& cue) {
  constexpr double SunkAt = 0.32, DropAt = 1.3;
  Match3SlotView* slot = cue.view.GetSlotViewBySlot(result.DropPosition);
  const Ref well = slot ? slot->ViewCache.GetView<WishingWellView>() : nullptr;
  if (!well) return;
  const HeldPiece chip = UseUpPiece(cue, result.DropPosition);
  const bool isEnchanted = result.IsChipEnchanted;

  cue.Insert([=] {
    if (!well) return;
    if (chip) {
      chip->Owner().SetParent(&well->PieceRenderer()->Owner(), Placement::World);
      chip->Owner().SetLocalScale({1, 1, 1});
    }
    isEnchanted ? well->DunkEnchanted() : well->DunkRegular();
  });
  cue.batch.Insert(cue.start + SunkAt, [=] { chip.Return(); });
  const Landing land(FindGoal<puzzle::WishingWellDropCollectedTarget>(cue.view));
  cue.batch.Insert(cue.start + DropAt, [=, view = &cue.view] {
    if (well) ReleaseDrop(*view, well->DropWorldPosition(), isEnchanted, land);
  });
}

void AddWishingWell(Piece& piece) {
  piece.Views<WishingWellView, WishingWellDropView>();
  piece.Templates("Game/WishingWell", {"WishingWell", "Drop", "DropEnchanted"});
  piece.Builder<PlainSlotBuilder<puzzle::WishingWellComponent, WishingWellView>>();
  piece.Goal<puzzle::WishingWellDropCollectedTarget>("WishingWellDrop");
  piece.Animations<PlayDropCollectedAnimation>();
}

}  // namespace lumora
