#pragma once
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "backend/api/pelagon2_analytics.h"
#include "sdk/content/participation_records.h"

namespace lumora {

struct SerializedExperimentData : ParticipationRecord {
  uint16_t VariantId = 0;
  std::optional<std::string> SegmentId;  // none in an experiment without segments

  void Describe(Fields& fields);
};

struct ExperimentsControllerState {
  ParticipationRecords<SerializedExperimentData> Participations;
  void Describe(Fields& fields) { fields("Participations", Participations); }
};

// A loaded experiment: its document, and the player's record in the saved state.
struct RuntimeExperimentInstance {
  backend::pelagon2::analytics::Experiment Experiment;
  std::shared_ptr<SerializedExperimentData> SerializedData;

  bool HasVariant(uint16_t id) const;
  bool HasSegment(std::string_view id) const;
  void Enter(uint16_t variantId, std::optional<std::string> segmentId, DateTime localNow) const;
};
using SharedExperiment = std::shared_ptr<const RuntimeExperimentInstance>;
using LoadedExperiments = std::map<int64_t, SharedExperiment>;

// An experiment with several targets, or with none, has neither.
bool TargetsConfig(const backend::pelagon2::analytics::Experiment& experiment);
std::optional<int64_t> TargetedGameEvent(const backend::pelagon2::analytics::Experiment& experiment);

}  // namespace lumora
