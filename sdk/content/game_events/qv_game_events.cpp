#include "sdk/content/game_events/qv_game_events.h"

#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/core/sdk_state_checker.h"

namespace lumora {
namespace {

struct GameEventHooks {
  static GameEventHooks& Current() { return SdkRuntime::Required().Use<GameEventHooks>(); }
  Event<const QVGameEvent&> applied, updated;
  Event<const QVPastDueGameEvent&> closed;
  Event<int64_t> downloaded;
  QVGameEvents::AvailabilityCheck check;
};

template <class Handle>
void TellAsHandle(Event<const SharedGameEvent&>& from, Event<const Handle&>& to) {
  from.On([&to](const SharedGameEvent& event) { SafeCallbackAfterInit::Fire(to, Handle(event)); }).Forever();
}

template <class Handle>
std::vector<Handle> GameEventHandles(std::string_view action, bool areFinished) {
  std::vector<Handle> handles;
  if (const auto* events = AfterInit<GameEventsController>(action))
    for (const SharedGameEvent& event : events->GameEvents())
      if (event->SerializedData->Finished == areFinished) handles.emplace_back(event);
  return handles;
}

}  // namespace

void QVGameEvents::Inject(SdkRuntime& sdk, GameEventsController& controller) {
  auto& hooks = sdk.Use<GameEventHooks>();
  TellAsHandle(controller.OnGameEventApplied, hooks.applied);
  TellAsHandle(controller.OnGameEventUpdated, hooks.updated);
  TellAsHandle(controller.OnGameEventClosed, hooks.closed);
  controller.OnGameEventDownloaded.On([&](int64_t id) { SafeCallbackAfterInit::Fire(hooks.downloaded, id); }).Forever();
}

Event<const QVGameEvent&>& QVGameEvents::OnGameEventApplied() { return GameEventHooks::Current().applied; }
Event<const QVGameEvent&>& QVGameEvents::OnGameEventUpdated() { return GameEventHooks::Current().updated; }
Event<const QVPastDueGameEvent&>& QVGameEvents::OnGameEventClosed() { return GameEventHooks::Current().closed; }
Event<int64_t>& QVGameEvents::OnGameEventDownloaded() { return GameEventHooks::Current().downloaded; }

QVGameEvents::AvailabilityCheck QVGameEvents::CustomAvailabilityChecking() { return GameEventHooks::Current().check; }

void QVGameEvents::SetCustomAvailabilityChecking(AvailabilityCheck check) {
  if (SdkRuntime* sdk = SdkStateChecker::CheckNotInit("game event availability custom checking"))
    sdk->Use<GameEventHooks>().check = std::move(check);
}

std::vector<QVGameEvent> QVGameEvents::GameEvents() { return GameEventHandles<QVGameEvent>("get game events", false); }

std::vector<QVPastDueGameEvent> QVGameEvents::PastDueGameEvents() {
  return GameEventHandles<QVPastDueGameEvent>("get past due game events", true);
}

bool QVGameEvents::IsWithdrawn(int64_t id) {
  const auto* events = AfterInit<GameEventsController>("ask for withdrawn game events");
  return events && events->IsWithdrawn(id);
}

std::optional<DateTime> QVGameEvents::EndTime(int64_t id) {
  const auto* events = AfterInit<GameEventsController>("ask for the end of a game event");
  return events ? events->EndTime(id) : std::nullopt;
}

bool QVGameEvents::MayBePutOff(DateTime end) {
  const auto* events = AfterInit<GameEventsController>("ask for the list of game events");
  return !events || events->MayBePutOff(end);
}

bool QVGameEvents::IsExpectingNews() {
  const auto* events = AfterInit<GameEventsController>("ask for news of game events");
  return events && events->IsExpectingNews();
}

std::vector<int64_t> QVGameEvents::PreparingGameEvents() {
  const auto* events = AfterInit<GameEventsController>("get preparing game events ids");
  return events ? events->PreparingGameEvents() : std::vector<int64_t>();
}

bool QVGameEvents::ApplyLocalUpdates(bool withExperiments) {
  auto* events = AfterInit<GameEventsController>("check game events updates");
  return events && events->CheckUpdates(withExperiments);
}

void QVGameEvents::DownloadRemoteUpdates() {
  if (auto* events = AfterInit<GameEventsController>("force events downloading")) events->DownloadRemoteBundles();
}

}  // namespace lumora
