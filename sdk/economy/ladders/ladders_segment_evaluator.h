#pragma once
#include "sdk/economy/ladders/ladder_sources.h"
#include "sdk/economy/ladders/ladders_state.h"

namespace lumora {

class ITraitsGetter;

// Tells which segment of a ladder the player belongs to: by the game's choice, by a trait, or by formulas.
class LaddersSegmentEvaluator {
 public:
  LaddersSegmentEvaluator(std::shared_ptr<IFormulaCalculator> formulas, const ITraitsGetter& traits)
      : formulas(std::move(formulas)), traits(traits) {}

  // Where the segmentation locks, the first answer is stored in the cached data, and stays. Throws std::out_of_range
  // for a segmentation without a type.
  LadderSegment GetSegment(LadderCachedData& cached, const backend::ranksmith::Segmentation& segmentation,
                           const SharedGameEventData* gameEvent) const;

 private:
  LadderSegment FormulaSegment(const backend::pelagon::common::FormulaSegmentation& segmentation) const;
  std::string TraitSegment(const backend::ranksmith::ContextSegmentation& segmentation) const;

  std::shared_ptr<IFormulaCalculator> formulas;  // may be null
  const ITraitsGetter& traits;
};

}  // namespace lumora
