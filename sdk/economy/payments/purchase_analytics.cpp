#include "sdk/economy/payments/purchase_analytics.h"

#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/economy/store/package_container.h"
#include "sdk/session/analytics/system_analytics_controller.h"

namespace lumora {

void ReportPurchases(TallyholdController& economy, SystemAnalyticsController& analytics) {
  const auto send = [&analytics](const backend::tallyhold::Payment& payment, const PackageContainer& container,
                                 const AnalyticsCustomVariables& variables) {
    analytics.SendPayment(payment.Currency(), container.Package.Id.ToString(),
                          container.LocalizedPackage.LocalizedPrice(), container.Package.AnchorCost / 100.0, variables);
  };
  economy.OnPurchase.On(send).Forever();
}

}  // namespace lumora
