#pragma once
#include "sdk/content/ladders/ladders_controller.h"
#include "sdk/monitoring/tabs/foldable_entry.h"
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

// All that the device knows of a ladder, as it was when the tab opened.
class MonitoringLadderEntry final : public FoldableEntry {
 public:
  void SetLadder(const LaddersController::Definition& ladderTemplate, const LadderSerializedData& ladder);
};

// Lists the ladders.
class LadderTab final : public MonitoringTab {
 public:
  void Open() override;
};

}  // namespace lumora
