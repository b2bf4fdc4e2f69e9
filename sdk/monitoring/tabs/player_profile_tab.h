#pragma once
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

// The game's profile of the player as JSON, as it was when the tab opened.
class PlayerProfileTab final : public MonitoringTab {
 public:
  void Open() override;
};

}  // namespace lumora
