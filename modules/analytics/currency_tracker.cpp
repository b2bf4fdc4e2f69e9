/*
 * Reports the entries added to the inventory's journal since the last update, leaving out those
 * without a currency source.
 */
#include "modules/analytics/currency_tracker.h"

#include "sdk/session/analytics/qv_analytics_generated.h"

namespace lumora {

void AnalyticsCurrencyTracker::OnInventoryUpdate(const InventoryUpdatedSignal&) {
  const auto journal = itemsManager->TransactionEntities();
  while (processedTransactions < journal.size()) {
    // The index moves on before the check, so skipped entries are not visited again.
    const Transaction& transaction = journal[processedTransactions++];
    if (transaction->CurrencySource.Empty()) continue;
    QVAnalyticsGenerated::CurrencyData event;
    Describe(transaction, event);
    QVAnalyticsGenerated::SubmitCurrency(event);
  }
}

}  // namespace lumora
