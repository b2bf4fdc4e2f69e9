#pragma once
#include "engine/services/container.h"
#include "framework/contracts/level_analytics.h"
#include "framework/contracts/shop.h"
#include "modules/analytics/analytics_tracker.h"

namespace lumora {

// Reports what the shop shows when it opens, and what has led the player there.
class AnalyticsShopViewTracker : public AnalyticsTracker {
 public:
  void Inject(Injector& needs);
  void OnShopViewed(const OpenShopSignal& signal);

 private:
  std::shared_ptr<IShopOfferSelector> shopOfferSelector;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IAnalyticsLevelsTracker> levelsTracker;
};

}  // namespace lumora
