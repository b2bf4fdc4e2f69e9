#include "puzzle/pieces/plants/bean_plot.h"

#include "puzzle/features/harvest/bean_plot.h"
#include "puzzle/features/quest_targets.h"
#include "puzzle/pieces/piece.h"

namespace lumora {

void BeanPlotView::CheckContent(ContentCheck& check) const { TemplateNeeds(check, *this).Triggers({"grow"}); }

namespace {

struct SproutChipBuilder : ViewBuilderGeneric<puzzle::SproutComponent, ChipViewContainer> {
  void ConstructConcrete(puzzle::SproutComponent& sprout, ChipViewContainer& chip, Vec2Int) override {
    if (auto* view = GetFromPool<SproutChipView>(SproutChipView::Key(sprout.IsEnchanted)))
      PlaceOnContainer(*view, chip);
  }
};

}  // namespace

void AddBeanPlot(Piece& piece) {
  piece.Views<BeanPlotView, SproutChipView>();
  piece.Templates("Game/Plants", {"BeanPlot", "Sprout", "SproutEnchanted"});
  piece.Builder<SproutChipBuilder>();
  piece.Builder<PlainSlotBuilder<puzzle::BeanPlotComponent, BeanPlotView>>();
  piece.Goal<puzzle::SproutCollectedTarget>("Sprout");
}

}  // namespace lumora
