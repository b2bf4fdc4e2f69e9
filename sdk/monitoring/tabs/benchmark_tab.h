#pragma once
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

// How long the SDK's start and other measured work took.
class BenchmarkTab final : public MonitoringTab {
 public:
  void Open() override;
  std::string GetMeasuresText() const;
};

}  // namespace lumora
