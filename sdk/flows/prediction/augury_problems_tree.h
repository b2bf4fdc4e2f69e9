#pragma once
#include <optional>
#include <vector>

#include "sdk/content/config/config_tree.h"
#include "sdk/content/config/nodes_flattenizer.h"

namespace lumora {

// The configuration values that are predicted just now. Of two for one path, that of the newer problem holds.
class AuguryProblemsTree final : public IAuguryTree {
 public:
  using Outputs = std::vector<backend::augury::PredictOutput>;

  // Nothing, and an error in the log, for a prediction that names a path twice.
  static std::optional<NodeMap> Flatten(Guid problemId, const Outputs& outputs);

  void AddOrUpdateTree(Guid problemId, DateTime updatedAt, const Outputs& outputs);
  void RemoveProblemTree(Guid problemId);
  const RuntimeConfigNode* TryGetNode(std::string_view fullPath) const override;

 private:
  struct AuguryProblemTree {
    Guid AuguryId;
    DateTime UpdatedAt;  // in UTC
    NodeMap flattenedNodes;
  };
  std::vector<AuguryProblemTree> configProblems;  // newest first
};

}  // namespace lumora
