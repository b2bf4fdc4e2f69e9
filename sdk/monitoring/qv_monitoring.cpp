#include "sdk/monitoring/qv_monitoring.h"

#include "sdk/content/experiments/experiments_controller.h"
#include "sdk/content/game_events/game_events_controller.h"
#include "sdk/core/sdk_state_checker.h"
#include "sdk/core/settings/settings.h"
#include "sdk/monitoring/log/monitor_logger.h"
#include "sdk/monitoring/monitoring_controller.h"
#include "sdk/session/analytics/analytics_state.h"
#include "sdk/session/analytics/traits_controller.h"

namespace lumora {
namespace {

constexpr const char *MeasuringKey = "ENABLE_MEASURING_ON_START", *LoggingKey = "ENABLE_LOGGING_ON_START";

struct MonitoringSwitches {
  bool allowMonitoringProd = false;
  Event<bool> OnMonitoringEnabledChanged;
};

bool DoSettingsAllowIt() {
  const SdkRuntime* sdk = SdkRuntime::Current();
  return sdk && sdk->HasSettings() && sdk->Settings().Debug.AllowMonitoringWithQvLiveDefine;
}

bool IsOn(const char* key) {
  const SdkRuntime* sdk = SdkRuntime::Current();
  return sdk && sdk->device.store->GetInt(key) == 1;
}

void Keep(const char* key, bool isOn) {
  KeyValueStore& store = *SdkRuntime::Required().device.store;
  if (store.Has(key) && IsOn(key) == isOn) return;
  store.SetInt(key, isOn);
  store.Save();
}

void SetMonitoringAllowed(bool isAllowed) {
  auto& switches = SdkRuntime::Required().Use<MonitoringSwitches>();
  switches.allowMonitoringProd = isAllowed;
  SafeCallback::Fire(switches.OnMonitoringEnabledChanged, QVMonitoring::IsMonitoringWindowAllowed());
}

void SetLogging(bool isOn) {
  Keep(LoggingKey, isOn);
  if (auto* logger = SdkRuntime::Required().Find<MonitorLogger>())
    QVMonitoring::IsLoggingEnabled() ? logger->Start() : logger->Stop();
}

void SetMeasuring(bool isOn) {
  Keep(MeasuringKey, isOn);
  MeasureController::IsMeasureEnabled = QVMonitoring::IsMeasureEnabled();
}

}  // namespace

// --- switches

bool QVMonitoring::IsMonitoringWindowAllowed() {
  return DoSettingsAllowIt() && SdkRuntime::Required().Use<MonitoringSwitches>().allowMonitoringProd;
}
void QVMonitoring::AllowMonitoring() { SetMonitoringAllowed(true); }
void QVMonitoring::DisallowMonitoring() { SetMonitoringAllowed(false); }
Event<bool>& QVMonitoring::OnMonitoringEnabledChanged() {
  return SdkRuntime::Required().Use<MonitoringSwitches>().OnMonitoringEnabledChanged;
}

bool QVMonitoring::IsLoggingEnabled() { return DoSettingsAllowIt() && IsOn(LoggingKey); }
void QVMonitoring::AllowLoggingOnStart() { SetLogging(true); }
void QVMonitoring::DisallowLoggingOnStart() { SetLogging(false); }

bool QVMonitoring::IsMeasureEnabled() { return DoSettingsAllowIt() && IsMeasuringEnabledOnStart(); }
bool QVMonitoring::IsMeasuringEnabledOnStart() { return IsOn(MeasuringKey); }
void QVMonitoring::AllowMeasuringOnStart() { SetMeasuring(true); }
void QVMonitoring::DisallowMeasuringOnStart() { SetMeasuring(false); }

// --- the window

bool QVMonitoring::IsMonitoringWindowOpened() {
  const auto* monitoring = AfterInit<MonitoringController>("check monitoring window state");
  return monitoring && monitoring->IsMonitoringWindowOpened();
}

void QVMonitoring::OpenMonitoringWindow() {
  if (auto* monitoring = AfterInit<MonitoringController>("open monitoring window")) monitoring->OpenMonitoringWindow();
}

void QVMonitoring::Logout() {
  if (auto* monitoring = SdkRuntime::Required().Find<MonitoringController>()) monitoring->Logout();
}

// --- what it shows

const GenericVariable* QVMonitoring::GetTrait(const std::string& path) {
  const auto* traits = AfterInit<TraitsController>("get trait");
  return traits ? &traits->GetTrait(path) : nullptr;
}

TraitMap QVMonitoring::GetAllTraits() {
  const auto* monitoring = AfterInit<MonitoringController>("get all traits");
  return monitoring ? monitoring->GetAllTraits() : TraitMap();
}

TraitMap QVMonitoring::GetUserTraits() {
  const auto* traits = AfterInit<TraitsController>("get user traits");
  return traits ? traits->GetUserTraits() : TraitMap();
}

TraitMap QVMonitoring::GetSystemTraits() {
  const auto* traits = AfterInit<TraitsController>("get system traits");
  return traits ? traits->GetSystemTraits() : TraitMap();
}

QVMonitoring::QVCompositeConfigValue QVMonitoring::GetConfigValue(const ConfigTree& tree, std::string_view path) {
  return AfterInit<MonitoringController>("fet config value") ? MonitoringController::GetConfigValue(tree, path)
                                                             : QVCompositeConfigValue();
}

QVMonitoring::ConfigValues QVMonitoring::GetConfigValues(const ConfigTree& tree) {
  return AfterInit<MonitoringController>("get config values") ? MonitoringController::GetConfigValues(tree)
                                                              : ConfigValues();
}

std::optional<QVMonitoring::QVCompositeConfigValue> QVMonitoring::GetEventValue(int64_t eventId,
                                                                                std::string_view path) {
  const auto* monitoring = AfterInit<MonitoringController>("get event value");
  return monitoring ? monitoring->GetEventValue(eventId, path) : std::nullopt;
}

QVMonitoring::ConfigValues QVMonitoring::GetAllEventValues(int64_t eventId) {
  const auto* monitoring = AfterInit<MonitoringController>("get all event values");
  return monitoring ? monitoring->GetAllEventValues(eventId) : ConfigValues();
}

std::vector<ClientEventQueueMember> QVMonitoring::GetAnalyticsEventsQueue() {
  auto* monitoring = AfterInit<MonitoringController>("get analytics events queue");
  return monitoring ? monitoring->GetAnalyticsEventsQueue() : std::vector<ClientEventQueueMember>();
}

bool QVMonitoring::IsUsingReliableTime() {
  const auto* toggle = AfterInit<RuntimeToggleReliableServerTime>("get use reliable time");
  return !toggle || toggle->UseReliableTime();
}

bool QVMonitoring::IsPossibleToUseNotReliableTime() {
  const auto* toggle = AfterInit<RuntimeToggleReliableServerTime>("get use reliable time");
  return !toggle || !toggle->UseOnlyReliableTime;
}

// --- what it changes

void QVMonitoring::SetUseReliableTime(bool use) {
  if (auto* toggle = AfterInit<RuntimeToggleReliableServerTime>("set use reliable time"))
    toggle->SetUseReliableTime(use);
}

void QVMonitoring::ChangeExperimentParticipation(int64_t id, bool participation, uint16_t variantId,
                                                 std::optional<std::string> segmentId) {
  if (auto* experiments = AfterInit<ExperimentsController>("change experiment participation"))
    experiments->ChangeParticipation(id, participation, variantId, std::move(segmentId));
}

void QVMonitoring::ChangeGameEventParticipation(int64_t id, bool participation) {
  if (auto* events = AfterInit<GameEventsController>("change game event participation"))
    events->ChangeParticipation(id, participation);
}

void QVMonitoring::MeasureStart(std::string_view id, uint64_t budget) { MeasureController::MeasureStart(id, budget); }
void QVMonitoring::MeasureEnd(std::string_view id) { MeasureController::MeasureEnd(id); }

}  // namespace lumora
