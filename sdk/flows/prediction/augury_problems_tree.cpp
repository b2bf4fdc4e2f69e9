/*
 * Holds the predicted configuration nodes of each problem and finds a node by its full path.
 * Predictions are flattened into a map as they are added, and the trees are kept newest first, so
 * that a lookup can stop at its first hit.
 */
#include "sdk/flows/prediction/augury_problems_tree.h"

#include <algorithm>

#include "sdk/core/logging/qv_debug.h"

namespace lumora {

std::optional<NodeMap> AuguryProblemsTree::Flatten(Guid problemId, const Outputs& outputs) {
  try {
    return NodesFlattenizer::FlatAuguryProblem(outputs, problemId);
  } catch (const std::exception& error) {
    QVDebug::Augury.LogError("AuguryProblemsTree:: The prediction of problem \"{0}\" is left out: {1}",
                             {problemId.Text(), error.what()});
    return std::nullopt;
  }
}

void AuguryProblemsTree::AddOrUpdateTree(Guid problemId, DateTime updatedAt, const Outputs& outputs) {
  // Comes first, so a prediction that cannot be flattened leaves no outdated tree behind, and a
  // problem has at most one tree.
  RemoveProblemTree(problemId);
  std::optional<NodeMap> nodes = Flatten(problemId, outputs);
  if (!nodes) return;
  // Inserts before the first tree that is as old or older, so at equal times the one added last
  // wins. Between trees of 12:00 and 9:00, a new one of 10:00 goes second.
  const auto isNoNewer = [&](const AuguryProblemTree& tree) { return tree.UpdatedAt <= updatedAt.ToUtc(); };
  configProblems.insert(std::ranges::find_if(configProblems, isNoNewer),
                        {problemId, updatedAt.ToUtc(), std::move(*nodes)});
}

void AuguryProblemsTree::RemoveProblemTree(Guid problemId) {
  std::erase_if(configProblems, [&](const AuguryProblemTree& tree) { return tree.AuguryId == problemId; });
}

const RuntimeConfigNode* AuguryProblemsTree::TryGetNode(std::string_view fullPath) const {
  for (const AuguryProblemTree& tree : configProblems)
    if (const RuntimeConfigNode* node = tree.flattenedNodes.Find(fullPath)) return node;
  return nullptr;
}

}  // namespace lumora
