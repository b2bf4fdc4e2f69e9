#include "sdk/monitoring/tabs/debug_tab.h"

#include "sdk/monitoring/qv_monitoring.h"

namespace lumora {

void DebugTab::Describe(Fields& fields) {
  MonitoringTab::Describe(fields);
  fields("useReliableTimeToggle", useReliableTimeToggle);
  fields("enableMeasuresToggle", enableMeasuresToggle);
  fields("enableLoggingToggle", enableLoggingToggle);
  fields.Operation("OnToggleChange", &DebugTab::OnToggleChange);
  fields.Operation("OnMeasuresToggle", &DebugTab::OnMeasuresToggle);
  fields.Operation("OnLoggingToggle", &DebugTab::OnLoggingToggle);
}

void DebugTab::Open() {
  enableMeasuresToggle->SetOnSilently(QVMonitoring::IsMeasuringEnabledOnStart());
  enableLoggingToggle->SetOnSilently(QVMonitoring::IsLoggingEnabled());
  useReliableTimeToggle->interactable = QVMonitoring::IsPossibleToUseNotReliableTime();
  useReliableTimeToggle->SetOnSilently(QVMonitoring::IsUsingReliableTime());
}

void DebugTab::OnToggleChange(bool value) { QVMonitoring::SetUseReliableTime(value); }

void DebugTab::OnMeasuresToggle(bool value) {
  value ? QVMonitoring::AllowMeasuringOnStart() : QVMonitoring::DisallowMeasuringOnStart();
}

void DebugTab::OnLoggingToggle(bool value) {
  value ? QVMonitoring::AllowLoggingOnStart() : QVMonitoring::DisallowLoggingOnStart();
}

}  // namespace lumora
