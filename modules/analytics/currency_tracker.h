#pragma once
#include "engine/services/container.h"
#include "modules/analytics/analytics_tracker.h"

namespace lumora {

// Reports whatever the player gains, once.
class AnalyticsCurrencyTracker : public AnalyticsTracker {
 public:
  void Inject(Injector& needs) { needs(itemsManager); }
  void OnInventoryUpdate(const InventoryUpdatedSignal&);

 private:
  std::shared_ptr<IItemsManager> itemsManager;
  size_t processedTransactions = 0;  // of the inventory's journal, which only grows
};

}  // namespace lumora
