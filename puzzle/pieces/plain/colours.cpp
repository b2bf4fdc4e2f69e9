#include "puzzle/core/board/colour.h"
#include "puzzle/core/turn/quests.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"
#include "puzzle/view/board/chip_views.h"

// The plain pieces of each colour. Their view and their animations are those of the board itself.
namespace lumora {
namespace {

struct ColorPieceBuilder : ViewBuilderGeneric<puzzle::ColorPieceMatchingComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::ColorPieceMatchingComponent& piece, ChipViewContainer& chip, Vec2Int) override {
    using enum puzzle::ChipMatching;
    const puzzle::ChipMatching colour = piece.MatchingType;
    if (colour == None || colour == Bonus || colour == Random || colour == Barrel) return;
    auto* view = GetFromPool<RegularPieceView>(RegularPieceView::POOL_KEY + std::string(ToString(colour)));
    if (!view) return;
    PlaceOnContainer(*view, chip).StandOn(chip);
    view->SetVisible(true);
  }
};

struct ColorPieceCollectableTargetBuilder : GoalBuilder<puzzle::ColorPieceCollectedTarget> {
  std::shared_ptr<Sprite> Picture(const puzzle::ColorPieceCollectedTarget& target) override {
    return GoalPicture(*view, "UI/Targets/SimpleChipsTargets",
                       "SimpleChipTarget" + std::string(ToString(target.ColorId)));
  }
};

}  // namespace

void AddColours(Piece& piece) {
  piece.Views<RegularPieceView, SolidBodyView, PartOfSolidBodyView>();
  piece.TemplateForEachColour("Game/SimpleChips/SimpleChip", 30);
  piece.Builder<ColorPieceBuilder>();
  piece.Builder<ColorPieceCollectableTargetBuilder>();
}

}  // namespace lumora
