#pragma once
#include "sdk/monitoring/list/infinite_scroll_view.h"
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

// The configuration that the SDK applies now, and the one that waits.
class ISConfigTab final : public MonitoringTab {
 public:
  Ref<InfiniteScrollView> list;

  void Open() override;
  void Close() override;

  void Describe(Fields& fields) override;
};

}  // namespace lumora
