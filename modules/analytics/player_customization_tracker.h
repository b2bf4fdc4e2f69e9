#pragma once
#include "engine/services/container.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/services.h"
#include "modules/analytics/analytics_tracker.h"

namespace lumora {

// Reports the player's visits to the screen on which he makes his figure, and what he has made of it.
class AnalyticsPlayerCustomizationTracker : public AnalyticsTracker {
 public:
  void Inject(Injector& needs) { needs(playerProfileManager); }
  void OnPLayerCustomizationStart(const CustomizationStartedSignal&);
  void OnPlayerCustomizationComplete(const CustomizationFinishedSignal&);

 private:
  std::shared_ptr<IPlayerProfileManager> playerProfileManager;
};

}  // namespace lumora
