#pragma once
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "sdk/content/config/runtime_config_node.h"

namespace lumora {

class FormulaCalculator;

struct RuntimeMutationSegment {
  NodeMap Values;
  std::string Name;
  std::shared_ptr<const Formula> Segment;  // the condition; it sees traits only
  std::string Id;
  bool IsActive = false;
};

// Other values for one region of a configuration, for the players of the first segment whose condition holds.
struct RuntimeMutation {
  std::string Name, Id, Path;
  std::vector<RuntimeMutationSegment> Segments;
};

// A mutation with the segment that is in force.
struct QVMutation {
  std::string MutationId, Name, SegmentId, SegmentName, Path;
};

// The mutations of one document. No segment is in force at first, and none changes by itself.
class MutationsTree {
 public:
  MutationsTree() = default;
  explicit MutationsTree(std::vector<RuntimeMutation> mutations) : mutations(std::move(mutations)) {}

  const std::vector<RuntimeMutation>& Mutations() const { return mutations; }
  std::vector<QVMutation> ActiveMutations() const;
  const RuntimeConfigNode* TryGetNode(std::string_view fullPath) const;  // the earlier mutation wins

  bool RecalculateMutations(const FormulaCalculator& formulas);                 // true when something has changed
  void ForceActivate(std::string_view mutationId, std::string_view segmentId);  // if there is such a segment

 private:
  std::vector<RuntimeMutation> mutations;
};

}  // namespace lumora
