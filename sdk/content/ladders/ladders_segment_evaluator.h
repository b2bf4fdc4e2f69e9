#pragma once
#include "sdk/content/ladders/ladders_state.h"
#include "sdk/content/participation.h"

namespace lumora {

class FormulaCalculator;
class ITraitsGetter;

// Tells which segment of a ladder the player belongs to: by the game's choice, by a trait, or by formulas.
class LaddersSegmentEvaluator {
 public:
  LaddersSegmentEvaluator(const FormulaCalculator& formulas, const ITraitsGetter& traits)
      : formulas(formulas), traits(traits) {}

  // Where the segmentation locks, the first answer is stored in the cached data, and stays. Throws std::out_of_range
  // for a segmentation without a type.
  LadderSegment GetSegment(LadderCachedData& cached, const backend::ranksmith::Segmentation& segmentation,
                           const std::optional<SharedGameEventData>& gameEvent) const;

 private:
  LadderSegment FormulaSegment(const backend::pelagon::common::FormulaSegmentation& segmentation) const;
  std::string TraitSegment(const backend::ranksmith::ContextSegmentation& segmentation) const;

  const FormulaCalculator& formulas;
  const ITraitsGetter& traits;
};

}  // namespace lumora
