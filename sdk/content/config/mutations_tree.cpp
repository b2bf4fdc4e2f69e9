/*
 * Keeps which segment of each mutation is in force and answers paths from those segments.
 * RecalculateMutations sets the flags that the lookups read, so until it or ForceActivate has run,
 * no mutation changes a value.
 */
#include "sdk/content/config/mutations_tree.h"

#include <algorithm>

#include "sdk/content/formulas/formula_calculator.h"

namespace lumora {

std::vector<QVMutation> MutationsTree::ActiveMutations() const {
  std::vector<QVMutation> active;
  for (const RuntimeMutation& mutation : mutations) {
    const auto segment = std::ranges::find_if(mutation.Segments, &RuntimeMutationSegment::IsActive);
    if (segment != mutation.Segments.end())
      active.push_back({mutation.Id, mutation.Name, segment->Id, segment->Name, mutation.Path});
  }
  return active;
}

const RuntimeConfigNode* MutationsTree::TryGetNode(std::string_view fullPath) const {
  for (const RuntimeMutation& mutation : mutations) {
    // Only a quick filter by characters: a mutation at "a" lets "ab" through too, but Find then
    // looks for the whole path.
    if (!fullPath.starts_with(mutation.Path)) continue;
    for (const RuntimeMutationSegment& segment : mutation.Segments)
      if (const RuntimeConfigNode* node = segment.IsActive ? segment.Values.Find(fullPath) : nullptr) return node;
  }
  return nullptr;
}

bool MutationsTree::RecalculateMutations(const FormulaCalculator& formulas) {
  bool hasChanged = false;
  for (RuntimeMutation& mutation : mutations) {
    bool isDecided = false;
    for (RuntimeMutationSegment& segment : mutation.Segments) {
      // Once a segment holds, the later ones are switched off without evaluating their conditions.
      const bool isActive = !isDecided && formulas.IsTrue(*segment.Segment);
      hasChanged |= !isDecided && isActive != segment.IsActive;
      segment.IsActive = isActive;
      isDecided |= isActive;
    }
  }
  return hasChanged;
}

// Leaves the other segments as they are, so an active earlier one still answers first. The next
// recalculation decides anew.
void MutationsTree::ForceActivate(std::string_view mutationId, std::string_view segmentId) {
  const auto mutation = std::ranges::find(mutations, mutationId, &RuntimeMutation::Id);
  if (mutation == mutations.end()) return;
  const auto segment = std::ranges::find(mutation->Segments, segmentId, &RuntimeMutationSegment::Id);
  if (segment != mutation->Segments.end()) segment->IsActive = true;
}

}  // namespace lumora
