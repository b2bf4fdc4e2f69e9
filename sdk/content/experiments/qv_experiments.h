#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "base/ordered_map.h"
#include "sdk/content/participation.h"

namespace lumora {

class ExperimentsController;
class SdkRuntime;
struct RuntimeExperimentInstance;

enum class ExperimentTarget { Config, GameEvent };  // the latter also with several targets, or none

// One version of an experiment, and the player's part in it as it is now.
class QVExperiment {
 public:
  explicit QVExperiment(std::shared_ptr<const RuntimeExperimentInstance> instance) : instance(std::move(instance)) {}

  int64_t Id() const;
  const std::string& Name() const;
  DateTime StartDate() const;
  DateTime EndDate() const;
  const std::vector<int64_t>& Exclusion() const;  // the experiments that shut this one out
  float Exposure() const;
  OrderedMap<std::string, std::string> MetaData() const;
  const std::string& MinVersion() const;
  ParticipationEnum Participation() const;
  ExperimentTarget Target() const;

 private:
  std::shared_ptr<const RuntimeExperimentInstance> instance;
};

// Experiments give some players other values. Those come through QVConfig and the game events, whose ApplyLocalUpdates
// bring downloaded experiments into force.
struct QVExperiments {
  // What happens during initialisation is told at its end.
  static Event<int64_t>& OnExperimentDownloaded();
  static Event<const QVExperiment&, uint16_t, const std::string&>& OnExperimentApplied();  // variant and segment
  static Event<const QVExperiment&>& OnExperimentRemoved();  // also when a newer version takes its place

  // What they lay over the configuration has changed. Not all of that is told above: a variant may come back, or be
  // left.
  static Event<>& OnConfigOverlaid();

  // The game's own condition, to be set before initialisation. One that throws counts as a no.
  using AvailabilityCheck = std::function<bool(const QVExperiment&)>;
  static AvailabilityCheck CustomAvailabilityChecking();
  static void SetCustomAvailabilityChecking(AvailabilityCheck check);

  static std::vector<int64_t> PreparingExperiments();  // downloaded, not yet applied
  static void DownloadRemoteUpdates();

 private:
  friend class ExperimentsController;
  static void Inject(SdkRuntime& sdk, ExperimentsController& controller);
};

}  // namespace lumora
