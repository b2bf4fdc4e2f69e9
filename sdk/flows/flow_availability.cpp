#include "sdk/flows/flow_availability.h"

#include <algorithm>

#include "base/version.h"
#include "sdk/core/settings/settings.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {

bool FlowAvailabilityEvaluator::UsedEventsAndTraitsExist(const ClientFlow& model, FlowSerializationData& record) const {
  const General::Settings& settings = services.sdk.Settings();
  const auto isEvent = [&](int64_t id) { return std::ranges::count(settings.Analytics.EventIds, id) > 0; };
  const auto isMember = [&](const std::string& path) {
    return path.starts_with(FlowMachineState::FLOW_VARIABLE_PREFIX) ||
           path.starts_with(AnalyticsCustomVariables::EVENT_VARIABLE_PREFIX) || services.traits.IsTraitExists(path);
  };

  bool events = record.StateEnum != FlowStateEnum::UsedTraitsOrEventsDoNotExist, traits = events;
  if (std::exchange(record.CheckedWithAnalyticsVersion, settings.Analytics.Version) != settings.Analytics.Version)
    events = std::ranges::all_of(model.GetAllUsedEvents(), isEvent);
  if (std::exchange(record.CheckedWithTraitsVersion, settings.Traits.Version) != settings.Traits.Version)
    traits = std::ranges::all_of(model.GetAllExpressionMembers(), isMember);
  return events && traits;
}

bool FlowAvailabilityEvaluator::IsInitialConditionsSatisfied(const ClientFlow& model, bool ignoreTargetFormula) const {
  const DottedVersion appVersion = TryParseVersion(services.sdk.device.version).value_or(DottedVersion{0, 0, 0});
  if (const auto least = TryParseVersion(model.MinVersion); least && appVersion < *least) return false;
  return ignoreTargetFormula || services.formulaCalculator.IsTrue(model.Segment);
}

}  // namespace lumora
