#pragma once
#include "framework/contracts/inventory.h"

namespace lumora {

// Listens to a few signals of the game, and reports what they tell as analytics events of one kind.
class AnalyticsTracker {
 protected:
  // Fills in what an event says of the player's goods. Without a transaction that stays empty.
  template <class Event>
  static void Describe(const Transaction& transaction, Event& event) {
    if (!transaction) return;
    event.TransactionId = transaction->Id.Text();
    event.CurrencyBalance = transaction->GetCurrencyBalanceText();
    event.CurrencySource = transaction->GetCurrencySourceText();
    event.CurrencySink = transaction->GetCurrencySinkText();
  }
};

}  // namespace lumora
