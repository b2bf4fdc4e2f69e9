#pragma once
#include <span>
#include <string>

#include "sdk/core/persistence/controller_with_save.h"
#include "sdk/core/runtime/deferred_call.h"
#include "sdk/session/analytics/analytics_state.h"
#include "sdk/session/analytics/analytics_variables.h"
#include "sdk/session/analytics/later_events.h"
#include "sdk/session/analytics/traits.h"

namespace lumora {

class TelemetryController;

// Sends analytics events one at a time, in their order. An event stays in the queue, over any number of starts, until
// the backend has accepted it.
class AnalyticsController : public ControllerWithSaveRoutine<AnalyticsStateVersion1> {
 public:
  AnalyticsController(SdkRuntime& sdk, backend::whirlo::EventServiceClient client, const ITraitsGetter& traits,
                      const TelemetryController& telemetry, DeviceIdentity identity);

  // The traits are copied into their columns.
  void SubmitEvent(int16_t eventId, const AnalyticsCustomVariables& variables,
                   std::span<const AnalyticsEventTraitData> traitColumns = {});
  void StartProcessingQueue();
  void SetAppVersion(const std::string& version);  // of the events that wait, too
  bool IsEmpty() const { return State.Queue.empty(); }

  Event<int64_t, const AnalyticsCustomVariables&> OnAnalyticsEventPreAdded;
  Event<const backend::whirlo::ClientEvent&> OnAnalyticsEventAdded;

 private:
  void Enqueue(ClientEventQueueMember event);
  void FetchLaterEvents();
  void AddCommonData(backend::whirlo::ClientEvent& event) const;
  void TryFillDynamicTraits(ClientEventQueueMember& member);
  void SendNext();

  const backend::whirlo::EventServiceClient client;
  const ITraitsGetter& traits;
  const TelemetryController& telemetry;
  const DeviceIdentity identity;
  std::string appVersion = sdk.device.version;
  LaterEvents later{sdk};  // all that do not fit into the first file
  DeferredCall deferredCall{sdk, true};
  bool queueStarted = false;
  bool eventSendProcessing = false;  // also while a retry waits
};

struct LocalEventsController : BaseController {
  explicit LocalEventsController(SdkRuntime& sdk) : BaseController(sdk) {}
  Event<int64_t, const AnalyticsCustomVariables&> OnLocalEventRaised;
};

}  // namespace lumora
