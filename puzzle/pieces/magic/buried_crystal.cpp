#include "puzzle/pieces/magic/buried_crystal.h"

#include "puzzle/pieces/piece.h"
#include "puzzle/pieces/replacement.h"

namespace lumora {

void BuriedCrystalView::PlayExplodeAnimation() {
  if (animator) animator->Play("Explode");
}

void BuriedCrystalView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Children({"Base"}).States({"Explode"});
}

void ExplodeBuriedCrystalAnimation::Play(const puzzle::ExplodeBuriedCrystalResult& result, const Cue& cue) {
  cue.Insert([crystal = cue.ViewAt<BuriedCrystalView>(result.SlotPos)] {
    if (crystal) crystal->PlayExplodeAnimation();
  });
  ReplacePiece(cue, result.SlotPos, result.Chip, cue.duration);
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
  piece.Animations<ExplodeBuriedCrystalAnimation>();
}

}  // namespace lumora
