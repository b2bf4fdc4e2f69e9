#include "puzzle/pieces/magic/buried_crystal.h"

#include "puzzle/features/magic/buried_crystal.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void BuriedCrystalView::PlayExplodeAnimation() {
  if (animator) animator->Play("Explode");
}

void BuriedCrystalView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Children({"Base"}).States({"Explode"});
}

namespace {

struct BuriedCrystalBuilder : ViewBuilderGeneric<puzzle::BuriedCrystalComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::BuriedCrystalComponent&, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = GetFromPool<BuriedCrystalView>(BuriedCrystalView::POOL_KEY))
      PlaceOnContainer(*view, chip).StandOn(chip);
  }
};

}  // namespace

void AddBuriedCrystal(Piece& piece) {
  piece.Views<BuriedCrystalView>();
  piece.Templates("Game/BuriedCrystal", {"BuriedCrystal"});
  piece.Builder<BuriedCrystalBuilder>();
}

}  // namespace lumora
