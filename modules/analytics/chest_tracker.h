#pragma once
#include "framework/contracts/rewards.h"
#include "modules/analytics/analytics_tracker.h"

namespace lumora {

// Reports how the player comes by his chests, what he does with them, and what was in them.
struct AnalyticsChestTracker : AnalyticsTracker {
  void OnUserResponse(const ChestResponseSignal& signal);
  void OnGotReward(const StartChestOpeningFlowSignal& signal);
};

}  // namespace lumora
