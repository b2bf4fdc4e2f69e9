#include "puzzle/features/harvest/bean_plot.h"

#include <utility>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/turn/score.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

bool BeanPlotComponent::GetLockedComponents(ComponentTypes& locked) const {
  return OnPiece<SproutComponent>(Slot()) && Lock<DestructViewResultsComponent, ScoreTotalCounterComponent>(locked);
}

bool BeanPlotComponent::HasGreenChipInside(const Match3Slot& slot) { return ColourAt(&slot) == ChipMatching::Green; }

void BeanPlotComponent::ProcessChipMatched(GameBoardResults& results, const ChipMatched&) {
  if (HasGreenChipInside(*Slot())) Process(results);
}

void BeanPlotComponent::ProcessChipDestroyed(GameBoardResults& results, const ChipDestroyedEvent&) {
  bool isBombed = OnPiece<ChipWasDestroyedBySuperGlintBombFlagComponent>(Slot());
  if (HasGreenChipInside(*Slot()) && !isBombed) Process(results);
}

void BeanPlotComponent::Process(GameBoardResults& results) {
  Match3Chip& chip = *Chip();
  int32_t value = 0;
  if (auto* score = chip.GetComponent<ScoreComponent>()) {
    value = std::exchange(*score->Score, 0);
    score->RemoveSlotFromMatch();
  }
  const auto* enchantment = chip.GetComponent<EnchantedComponent>();
  bool isEnchanted = enchantment && enchantment->Enchanted;
  chip.RemoveComponent<ColorPieceMatchingComponent>();
  chip.AddComponent<SproutComponent>(isEnchanted, value);
  results.AddEvent<GrowSproutEvent>(Slot(), 0, isEnchanted, value, &chip);
  results.AddViewResult(GrowSproutViewResult{isEnchanted, Slot()->Pos, &chip});
}

void BeanPlotInstaller::ProcessChipMatched(GameBoardResults&, const ChipMatched&) {
  if (BeanPlotComponent::HasGreenChipInside(*Slot())) Chip()->GetOrAddComponent<CollectableFlagComponent>();
}

void DefineBeanPlot(PieceDefinitions& pieces) {
  pieces.Components<BeanPlotComponent, BeanPlotInstaller, SproutComponent>();
  pieces.Feature("BeanPlot").With<BeanPlotComponent, BeanPlotInstaller>();
  pieces.Goal<SproutCollectedTarget>().Needs<BeanPlotComponent>().Colour = ChipMatching::Green;
}

}  // namespace lumora::puzzle
