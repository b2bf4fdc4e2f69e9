#pragma once
#include <functional>
#include <map>

#include "sdk/content/config/config_tree.h"

namespace lumora {

struct RuntimeExperimentInstance;

// The values of the variants that the player is in: one layer over the configuration, and one over each game event.
// Where two experiments set one path, that with the larger id wins.
class ExperimentsTree final : public IExperimentsTree {
 public:
  // Follows the experiment's record. A variant that is not sound is logged, and sets nothing.
  void AddOrUpdateExperiment(const RuntimeExperimentInstance& instance);
  void RemoveExperiment(const RuntimeExperimentInstance& instance);

  const RuntimeConfigNode* TryGetNode(std::string_view fullPath, const TreeIdentifier& tree) const override;

 private:
  struct ExperimentTree {
    uint32_t version = 0;
    uint16_t variantId = 0;
    std::string segmentId;
    NodeMap flattenedNodes;
  };
  using Layer = std::map<int64_t, ExperimentTree, std::greater<>>;

  std::map<std::optional<int64_t>, Layer> layers;  // by game event; none for the configuration
};

}  // namespace lumora
