#pragma once
#include "engine/widgets/controls.h"
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

// Switches of the SDK: the server's clock, measuring and logging.
class DebugTab final : public MonitoringTab {
 public:
  Ref<Toggle> useReliableTimeToggle, enableMeasuresToggle, enableLoggingToggle;

  void Open() override;

  void OnToggleChange(bool value);
  void OnMeasuresToggle(bool value);
  void OnLoggingToggle(bool value);

  void Describe(Fields& fields) override;
};

}  // namespace lumora
