#pragma once
#include <functional>
#include <map>

#include "base/event.h"
#include "sdk/content/config/config_tree.h"

namespace lumora {

class IGameEventsProvider;
struct RuntimeExperimentInstance;

// The values of the variants that the player is in: one layer over the configuration, and one over each game event.
// Where two experiments set one path, that with the larger id wins.
class ExperimentsTree final : public IExperimentsTree {
 public:
  // Follows the experiment's record. A variant that is not sound, or that would keep its game event from running, is
  // logged, and sets nothing. The game events may be null.
  void AddOrUpdateExperiment(const RuntimeExperimentInstance& instance, const IGameEventsProvider* gameEvents);
  void RemoveExperiment(const RuntimeExperimentInstance& instance);
  Event<> OnConfigOverlaid;  // the layer over the configuration is another one now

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
