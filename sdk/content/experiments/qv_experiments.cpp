#include "sdk/content/experiments/qv_experiments.h"

#include "sdk/content/experiments/experiments_controller.h"
#include "sdk/core/sdk_state_checker.h"

namespace lumora {

int64_t QVExperiment::Id() const { return instance->Experiment.Id; }
const std::string& QVExperiment::Name() const { return instance->Experiment.General.Name; }
DateTime QVExperiment::StartDate() const { return instance->Experiment.General.StartsAt; }
DateTime QVExperiment::EndDate() const { return instance->Experiment.General.EndsAt; }
const std::vector<int64_t>& QVExperiment::Exclusion() const { return instance->Experiment.General.Exclusion; }
float QVExperiment::Exposure() const { return instance->Experiment.General.Exposure; }
const std::string& QVExperiment::MinVersion() const { return instance->Experiment.General.MinVersion; }
ParticipationEnum QVExperiment::Participation() const { return instance->SerializedData->Participation; }

OrderedMap<std::string, std::string> QVExperiment::MetaData() const {
  OrderedMap<std::string, std::string> meta;
  for (const auto& [key, value] : instance->Experiment.General.Meta) meta[key] = value;
  return meta;
}

ExperimentTarget QVExperiment::Target() const {
  return TargetsConfig(instance->Experiment) ? ExperimentTarget::Config : ExperimentTarget::GameEvent;
}

namespace {

struct ExperimentHooks {
  static ExperimentHooks& Current() { return SdkRuntime::Required().Use<ExperimentHooks>(); }
  Event<int64_t> downloaded;
  Event<const QVExperiment&, uint16_t, const std::string&> applied;
  Event<const QVExperiment&> removed;
  Event<> configOverlaid;
  QVExperiments::AvailabilityCheck check;
};

}  // namespace

void QVExperiments::Inject(SdkRuntime& sdk, ExperimentsController& controller) {
  auto& hooks = sdk.Use<ExperimentHooks>();
  const auto applied = [&](const SharedExperiment& one) {
    const SerializedExperimentData& record = *one->SerializedData;
    SafeCallbackAfterInit::Fire(hooks.applied, QVExperiment(one), record.VariantId, record.SegmentId.value_or(""));
  };
  controller.OnExperimentApplied.On(applied).Forever();
  controller.OnExperimentRemoved
      .On([&](const SharedExperiment& one) { SafeCallbackAfterInit::Fire(hooks.removed, QVExperiment(one)); })
      .Forever();
  controller.OnConfigOverlaid().On([&] { SafeCallbackAfterInit::Fire(hooks.configOverlaid); }).Forever();
  controller.OnExperimentDownloaded.On([&](int64_t id) { SafeCallbackAfterInit::Fire(hooks.downloaded, id); })
      .Forever();
}

Event<int64_t>& QVExperiments::OnExperimentDownloaded() { return ExperimentHooks::Current().downloaded; }
Event<const QVExperiment&, uint16_t, const std::string&>& QVExperiments::OnExperimentApplied() {
  return ExperimentHooks::Current().applied;
}
Event<const QVExperiment&>& QVExperiments::OnExperimentRemoved() { return ExperimentHooks::Current().removed; }
Event<>& QVExperiments::OnConfigOverlaid() { return ExperimentHooks::Current().configOverlaid; }

QVExperiments::AvailabilityCheck QVExperiments::CustomAvailabilityChecking() {
  return ExperimentHooks::Current().check;
}

void QVExperiments::SetCustomAvailabilityChecking(AvailabilityCheck check) {
  if (SdkRuntime* sdk = SdkStateChecker::CheckNotInit("experiments availability custom checking"))
    sdk->Use<ExperimentHooks>().check = std::move(check);
}

std::vector<int64_t> QVExperiments::PreparingExperiments() {
  const auto* experiments = AfterInit<ExperimentsController>("get preparing experiments ids");
  return experiments ? experiments->PreparingExperiments() : std::vector<int64_t>();
}

void QVExperiments::DownloadRemoteUpdates() {
  if (auto* experiments = AfterInit<ExperimentsController>("force experiments downloading"))
    experiments->DownloadRemoteBundles();
}

}  // namespace lumora
