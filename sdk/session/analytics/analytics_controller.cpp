#include "sdk/session/analytics/analytics_controller.h"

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
  State.Queue.push_back(std::make_shared<ClientEventQueueMember>(member));
  Save();
  OnAnalyticsEventAdded.Fire(member.Event);
  SendNext();
}

// The queue of a player who stays offline grows until writing it takes longer than a frame.
void AnalyticsController::SaveInPlay() {
  if (isWriting) return;
  if (State.Queue.size() <= QuicklyWritten) return void(SaveUnsaved());
  isWriting = true;
  needSave = false;
  persistenceManager.AsyncSave(State, [this](bool isSaved) {
    isWriting = false;
    if (!isSaved) EndSave(false);
  });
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

void AnalyticsController::TryFillDynamicTraits(AnalyticsStateVersion1::Member& member) {
  ClientEventQueueMember filled = *member;
  const auto fill = [&](const AnalyticsEventTraitData& column) {
    const GenericVariable* trait = traits.TryGetTrait(column.TraitName);
    if (trait) SetValueToEvent(filled.Event, column.ColumnName, *trait);
    return trait && trait->HasValue();
  };
  if (std::erase_if(filled.RequiredNotNullTraits, fill) == 0) return;
  member = std::make_shared<ClientEventQueueMember>(std::move(filled));
  Save();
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
      State.Queue.front()->Event,
      [this, goOn](const auto& answer) {
        if (answer.IsLeft()) return deferredCall.Call(goOn);
        deferredCall.Reset();
        State.Queue.erase(State.Queue.begin());
        Save();
        goOn();
      },
      [this, goOn](std::exception_ptr) { deferredCall.Call(goOn); }, {}, &context);
}

void AnalyticsController::SetAppVersion(const std::string& version) {
  if (version == appVersion) return;
  appVersion = version;
  for (AnalyticsStateVersion1::Member& member : State.Queue) {
    ClientEventQueueMember updated = *member;
    updated.Event.AppVersion = version;
    member = std::make_shared<ClientEventQueueMember>(std::move(updated));
  }
  Save();
}

}  // namespace lumora
