#include "puzzle/pieces/plain/barrel.h"

#include "engine/draw/renderers.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/pieces/replacement.h"

namespace lumora {

void BarrelPieceView::Describe(Fields& fields) {
  RegularPieceView::Describe(fields);
  fields("fruit", fruit);
}

void BarrelPieceView::Created() {
  RegularChipView = fruit ? fruit->Get<SpriteRenderer>() : nullptr;
  barrelAnimator = Owner().InChildren<Animator>();
}

void BarrelPieceView::PlayResting() {
  isMerging = false;
  if (barrelAnimator) barrelAnimator->Play("Resting");
}
void BarrelPieceView::PlayExplode() {
  if (barrelAnimator) barrelAnimator->Play("Explode");
}

void BarrelPieceView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).States({"Resting", "Explode"});
}

void MatchBarrelAnimation::Play(const puzzle::BarrelMathedResult& match, const Cue& cue) {
  const Ref barrel = cue.ViewAt<BarrelPieceView>(match.TargetSlot);
  if (!barrel) return;  // it fell in during this pass, and was built as the fruit that it is by now
  if (match.TargetSlot == match.FruitSlot) {
    cue.batch.Insert(cue.start + MOVE_DURATION + EXPLODE_DELAY, [=] {
      if (barrel && barrel->Owner().IsActive()) barrel->PlayExplode();
    });
    ReplacePiece(cue, match.FruitSlot, match.FruitChip, MOVE_DURATION + EXPLODE_DELAY + EXPLODE_DURATION);
    return;
  }
  barrel->isMerging = true;
  const HeldPiece chip = cue.PieceAt(match.TargetSlot);
  cue.Insert(MoveTo(*cue.view.GetSlotViewBySlot(match.FruitSlot), chip->Owner(), MOVE_DURATION).OnComplete([=] {
    if (chip) chip->Owner().SetActive(false);
  }));
}

bool DestroyBarrel::CanApplyAnimationToChipView(const ChipViewContainer& chip) const {
  return !chip.IsCollectable() && chip.ViewCache.ContainsViewOfType<BarrelPieceView>();
}

void DestroyBarrel::AddToSequence(const Cue& cue, const puzzle::DestroyChipResult& result, Match3SlotView&) {
  const HeldPiece chip = cue.TakePiece(result.Slot);
  const double flight = chip->ViewCache.GetView<BarrelPieceView>()->isMerging ? MatchBarrelAnimation::MOVE_DURATION : 0;
  cue.batch.Insert(cue.start + flight, [=] { chip.Return(); });
}

namespace {

struct BarrelBuilder : ViewBuilderGeneric<puzzle::ColorPieceMatchingComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::ColorPieceMatchingComponent& piece, ChipViewContainer& chip, Vec2Int) override {
    if (piece.MatchingType != puzzle::ChipMatching::Barrel) return;
    auto* view = GetFromPool<BarrelPieceView>(BarrelPieceView::POOL_KEY + std::string(ToString(piece.MatchingType)));
    if (!view) return;
    view->StandOn(chip);
    PlaceOnContainer(*view, chip).PlayResting();
  }
};

}  // namespace

void AddBarrel(Piece& piece) {
  piece.Views<BarrelPieceView>();
  piece.Templates("Game/SimpleChips", {"SimpleChipBarrel", "SimpleChipFruit"});
  piece.Builder<BarrelBuilder>();
  piece.Animations<MatchBarrelAnimation>();
  piece.WayToGo<DestroyBarrel>();
}

}  // namespace lumora
