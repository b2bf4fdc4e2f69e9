#include "sdk/content/experiments/runtime_experiment_instance.h"

#include <algorithm>

namespace lumora {

void SerializedExperimentData::Describe(Fields& fields) {
  fields("ExperimentId", Id);
  fields("Participation", Participation);
  fields("IsDeletedFromServer", IsDeletedFromServer);
  fields("ParticipationStartTime", ParticipationStartTime);
  fields("VariantId", VariantId);
  fields("SegmentId", SegmentId);
  fields("Version", Version);
}

bool RuntimeExperimentInstance::HasVariant(uint16_t id) const {
  return std::ranges::any_of(Experiment.Variants, [&](const auto& variant) { return variant.Id == id; });
}

bool RuntimeExperimentInstance::HasSegment(std::string_view id) const {
  return std::ranges::any_of(Experiment.General.Segments, [&](const auto& segment) { return segment.Id == id; });
}

void RuntimeExperimentInstance::Enter(uint16_t variantId, std::optional<std::string> segmentId,
                                      DateTime localNow) const {
  SerializedData->Enter(localNow);
  SerializedData->VariantId = variantId;
  SerializedData->SegmentId = std::move(segmentId);
}

bool TargetsConfig(const backend::pelagon2::analytics::Experiment& experiment) {
  return experiment.General.Target.As<backend::pelagon2::analytics::ExperimentTarget::config>();
}

std::optional<int64_t> TargetedGameEvent(const backend::pelagon2::analytics::Experiment& experiment) {
  const auto* target = experiment.General.Target.As<backend::pelagon2::analytics::ExperimentTarget::gameevent>();
  return target ? std::optional(target->Value.Id) : std::nullopt;
}

}  // namespace lumora
