#include "sdk/session/analytics/analytics_controller.h"

#include <algorithm>

#include "backend/rpc/client_transport.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/session/analytics/telemetry_controller.h"

namespace lumora {
namespace {

using backend::whirlo::ClientEvent;

// These come with the login, so events from before it wait for them.
bool IsDynamicTrait(const std::string& path) { return path == "$Device.Country" || path == "$Device.City"; }

void SetValueToEvent(ClientEvent& event, const std::string& column, const GenericVariable& variable) {
  if (!variable.HasValue()) return;
  if (const auto* whole = variable.As<Int64Variable>()) event.Int8s[column] = **whole;
  if (const auto* number = variable.As<Float64Variable>()) event.Doubles[column] = **number;
  if (const auto* text = variable.As<StringVariable>()) event.Varchars[column] = **text;
  if (const auto* truth = variable.As<BoolVariable>()) event.Int4s[column] = **truth;
  if (const auto* time = variable.As<DateTimeVariable>()) event.Datetimes[column] = **time;
}

}  // namespace

AnalyticsController::AnalyticsController(SdkRuntime& sdk, backend::whirlo::EventServiceClient client,
                                         const ITraitsGetter& traits, const TelemetryController& telemetry,
                                         DeviceIdentity identity)
    : ControllerWithSaveRoutine(sdk, {sdk.paths.User.Analytics}),
      client(std::move(client)),
      traits(traits),
      telemetry(telemetry),
      identity(std::move(identity)) {
  LoadWithMigration(AnalyticsStateLoader(sdk.paths.User.AnalyticsVersion));
  // Older versions kept all in one file.
  if (State.Queue.size() > LaterEvents::EventsInFile && later.IsEmpty()) {
    for (ClientEventQueueMember& event : std::exchange(State.Queue, {})) Enqueue(std::move(event));
    sdk.states.Save({this, &later});  // at once, for until then the later ones are in two files
  }
  FetchLaterEvents();
}

void AnalyticsController::SubmitEvent(int16_t eventId, const AnalyticsCustomVariables& variables,
                                      std::span<const AnalyticsEventTraitData> traitColumns) {
  OnAnalyticsEventPreAdded.Fire(eventId, variables);
  ClientEventQueueMember member;
  member.Event.EventID = eventId;
  for (const auto& [identifier, entry] : variables.Variables)
    SetValueToEvent(member.Event, entry.ColumnName, entry.Variable);
  AddCommonData(member.Event);
  for (const AnalyticsEventTraitData& column : traitColumns) {
    const GenericVariable* trait = traits.TryGetTrait(column.TraitName);
    if (!trait) continue;
    SetValueToEvent(member.Event, column.ColumnName, *trait);
    if (!trait->HasValue() && IsDynamicTrait(column.TraitName)) member.RequiredNotNullTraits.push_back(column);
  }
  Enqueue(member);
  OnAnalyticsEventAdded.Fire(member.Event);
  SendNext();
}

void AnalyticsController::Enqueue(ClientEventQueueMember event) {
  if (!later.IsEmpty() || State.Queue.size() >= LaterEvents::EventsInFile) return later.Add(std::move(event));
  State.Queue.push_back(std::move(event));
  Save();
}

void AnalyticsController::FetchLaterEvents() {
  if (!State.Queue.empty() || later.IsEmpty()) return;
  State.Queue = later.MoveOldestTo(persistenceManager.file.DataPath);
  Save();
}

void AnalyticsController::AddCommonData(ClientEvent& event) const {
  SetEventTime(event, sdk.clock.ReliableUtcTime());
  event.Timezone = sdk.timeUtils.UtcOffsetMinutes();
  event.AppVersion = appVersion;
  event.Online = sdk.connection.IsOnline();
  event.DeviceDays = telemetry.ActiveDaysCount();
  event.DeviceSessions = telemetry.SessionsCount();
  event.DeviceId = identity.Id;
  event.DeviceIdType = identity.Type;
}

void AnalyticsController::TryFillDynamicTraits(ClientEventQueueMember& member) {
  const auto fill = [&](const AnalyticsEventTraitData& column) {
    const GenericVariable* trait = traits.TryGetTrait(column.TraitName);
    if (trait) SetValueToEvent(member.Event, column.ColumnName, *trait);
    return trait && trait->HasValue();
  };
  if (std::erase_if(member.RequiredNotNullTraits, fill) > 0) Save();
}

void AnalyticsController::StartProcessingQueue() {
  if (queueStarted) return QVDebug::Analytics.LogError("AnalyticsController:: Requests queue already started.");
  queueStarted = true;
  SendNext();
}

void AnalyticsController::SendNext() {
  if (!queueStarted || eventSendProcessing || State.Queue.empty()) return;
  eventSendProcessing = true;
  TryFillDynamicTraits(State.Queue.front());

  const auto goOn = [this] {
    eventSendProcessing = false;
    SendNext();
  };
  const backend::ClientTransportContext context(backend::ClientTransportContext::AuthMethod::Jwt, false, true);
  client.SendEvent(
      State.Queue.front().Event,
      [this, goOn](const auto& answer) {
        if (answer.IsLeft()) return deferredCall.Call(goOn);
        deferredCall.Reset();
        State.Queue.erase(State.Queue.begin());
        Save();
        FetchLaterEvents();
        goOn();
      },
      [this, goOn](std::exception_ptr) { deferredCall.Call(goOn); }, {}, &context);
}

void AnalyticsController::SetAppVersion(const std::string& version) {
  if (version == appVersion) return;
  appVersion = version;
  const auto change = [&](ClientEventQueueMember& member) { member.Event.AppVersion = version; };
  std::ranges::for_each(State.Queue, change);
  Save();
  later.ChangeAll(change);
}

}  // namespace lumora
