/*
 * Finds the player's segment by trying the sources in a fixed order: the game event's own formulas
 * first, then whatever the ladder's segmentation asks for. The formula and trait helpers only
 * compute. GetSegment alone reads and writes the lock in the caller's cached data.
 */
#include "sdk/content/ladders/ladders_segment_evaluator.h"

#include <stdexcept>

#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/session/analytics/traits.h"

namespace lumora {

LadderSegment LaddersSegmentEvaluator::GetSegment(LadderCachedData& cached,
                                                  const backend::ranksmith::Segmentation& segmentation,
                                                  const std::optional<SharedGameEventData>& gameEvent) const {
  // Under a lock the computation runs only while nothing is stored. An empty result stores
  // nothing, so the next call computes again.
  const auto computed = [&](const auto& compute) -> LadderSegment {
    if (!segmentation.LockSegment) return compute();
    if (!cached.LockedSegment) cached.LockedSegment = compute();
    return cached.LockedSegment;
  };
  if (gameEvent && gameEvent->OverridenLadderSegmentation)
    return computed([&] { return FormulaSegment(*gameEvent->OverridenLadderSegmentation); });

  using Type = backend::ranksmith::SegmentationType;
  const Type& type = segmentation.SegmentationType;
  if (type.As<Type::NoSegmentation>()) return std::nullopt;
  // Nothing is computed here: the answer stays empty until a segment has been stored in the cached
  // data.
  if (type.As<Type::CustomSegmentation>()) return cached.LockedSegment;
  if (const auto* by = type.As<Type::ContextSegmentation>()) return computed([&] { return TraitSegment(by->Value); });
  if (const auto* by = type.As<Type::FormulaSegmentation>()) return computed([&] { return FormulaSegment(by->Value); });
  throw std::out_of_range("The ladder's segmentation is of no known type.");
}

LadderSegment LaddersSegmentEvaluator::FormulaSegment(
    const backend::pelagon::common::FormulaSegmentation& segmentation) const {
  // The first true formula wins, so the order counts. The default is taken by id, even though its
  // own formula was false.
  for (const auto& segment : segmentation.Segments)
    if (formulas.IsTrue(segment.Segment)) return segment.Id;
  for (const auto& segment : segmentation.Segments)
    if (segment.Id == segmentation.DefaultSegmentID) return segment.Id;
  QVDebug::Ladders.LogError("LaddersController:: Cannot find segment with default id \"{0}\"",
                            {segmentation.DefaultSegmentID});
  return std::nullopt;
}

std::string LaddersSegmentEvaluator::TraitSegment(const backend::ranksmith::ContextSegmentation& segmentation) const {
  // "Progress" and "RegionsCompleted" make "Progress.RegionsCompleted". A missing trait gives the
  // segment named "null", not an empty one.
  const GenericVariable* trait = traits.TryGetTrait(segmentation.ContextGroup + '.' + segmentation.ContextEntry);
  return trait ? trait->Text() : "null";
}

}  // namespace lumora
