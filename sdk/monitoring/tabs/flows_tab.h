#pragma once
#include <memory>
#include <vector>

#include "sdk/monitoring/tabs/foldable_entry.h"
#include "sdk/monitoring/window/monitoring_tab.h"

namespace lumora {

class QVAbstractFlowVariable;
class QVFlow;

// A flow's state; while it is active, also its node and variables, as they change.
class MonitoringFlowEntry final : public FoldableEntry {
 public:
  Ref<Text> statusText;
  Color activeColor{0.1f, 0.8f, 0.1f, 1}, restingColor{0, 0, 0, 1};  // of that text

  void SetFlow(std::shared_ptr<QVFlow> shown);
  void RefreshState();
  void OpenClose() override;  // while it is active

  static std::string GetValueString(const QVAbstractFlowVariable& flowVariable);

  void Describe(Fields& fields) override;
  void Update() override;
  void ResetState() override;

 private:
  std::shared_ptr<QVFlow> flow;
  std::vector<Subscription> following;
  bool hasChanged = false;
};

// Lists the flows that the server defines for this player.
class FlowsTab final : public MonitoringTab {
 public:
  void Open() override;
};

}  // namespace lumora
