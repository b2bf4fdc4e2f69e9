#pragma once
#include "base/interface.h"
#include "sdk/economy/payments/qv_payments.h"

namespace lumora {

// Tells of the level that is being played what goes with a purchase made in it.
struct IAnalyticsLevelsTracker : Interface {
  virtual QVPaymentsGenerated::AnalyticsData GetCurrentLevelPaymentsAnalyticsData() = 0;
};

}  // namespace lumora
