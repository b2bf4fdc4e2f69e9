#include "puzzle/pieces/plain/barrel.h"

#include "engine/draw/renderers.h"
#include "puzzle/core/board/colour.h"
#include "puzzle/pieces/piece.h"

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
  if (barrelAnimator) barrelAnimator->Play("Resting");
}
void BarrelPieceView::PlayExplode() {
  if (barrelAnimator) barrelAnimator->Play("Explode");
}

void BarrelPieceView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).States({"Resting", "Explode"});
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
}

}  // namespace lumora
