/*
 * Keeps the values of the entered variants in layers that are searched by path.
 * AddOrUpdateExperiment reads the experiment's record, flattens the chosen variant into its layer
 * or removes it, and RemoveExperiment takes it out again. Both fire OnConfigOverlaid when the
 * layer over the configuration is touched, so that readers can look again.
 */
#include "sdk/content/experiments/experiments_tree.h"

#include "sdk/content/config/nodes_flattenizer.h"
#include "sdk/content/experiments/runtime_experiment_instance.h"
#include "sdk/core/logging/qv_debug.h"

namespace lumora {

void ExperimentsTree::AddOrUpdateExperiment(const RuntimeExperimentInstance& instance,
                                            const IGameEventsProvider* gameEvents) {
  const auto& [experiment, record] = instance;
  if (!record->TakesPart()) return RemoveExperiment(instance);

  const std::string segmentId = record->SegmentId.value_or("");
  const auto eventId = TargetedGameEvent(experiment);
  const auto [place, isNew] = layers[eventId].try_emplace(experiment.Id);
  ExperimentTree& tree = place->second;
  // Nothing has changed, so a variant that was left out before is not tried and logged again
  // either.
  if (!isNew && tree.version == experiment.Version && tree.variantId == record->VariantId &&
      tree.segmentId == segmentId)
    return;

  tree = {experiment.Version, record->VariantId, segmentId, {}};
  // Asked before the new values are in place, so an event that is already flawed is not blamed on
  // this variant.
  const bool isEventSound = eventId && gameEvents && gameEvents->FlawOf(*eventId).empty();
  try {
    tree.flattenedNodes = NodesFlattenizer::FlatExperiment(experiment, tree.variantId, segmentId);
    if (const std::string flaw = isEventSound ? gameEvents->FlawOf(*eventId) : ""; !flaw.empty())
      throw std::invalid_argument(flaw);
  } catch (const std::exception& error) {
    // The entry stays with no values, so lookups fall through to experiments with smaller ids.
    tree.flattenedNodes = {};
    QVDebug::Bundles.LogError(
        "ExperimentsTree:: Variant {0} of experiment \"{1}\" ({2}) is left out. {3}",
        {std::to_string(tree.variantId), experiment.General.Name, std::to_string(experiment.Id), error.what()});
  }
  if (!eventId) OnConfigOverlaid.Fire();
}

void ExperimentsTree::RemoveExperiment(const RuntimeExperimentInstance& instance) {
  const auto layer = layers.find(TargetedGameEvent(instance.Experiment));
  const bool wasThere = layer != layers.end() && layer->second.erase(instance.Experiment.Id);
  if (wasThere && !layer->first) OnConfigOverlaid.Fire();
}

const RuntimeConfigNode* ExperimentsTree::TryGetNode(std::string_view fullPath, const TreeIdentifier& tree) const {
  const auto layer = layers.find(tree.GameEventId);
  if (layer == layers.end()) return nullptr;
  // The layer is sorted with the largest id first, so the first hit wins: of 1 and 3 setting one
  // path, 3 is found.
  for (const auto& [id, experiment] : layer->second)
    if (const RuntimeConfigNode* node = experiment.flattenedNodes.Find(fullPath)) return node;
  return nullptr;
}

}  // namespace lumora
