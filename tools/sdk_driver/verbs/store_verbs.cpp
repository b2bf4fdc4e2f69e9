/*
 * Opens the store and buys, lists and collects from it. Packages are typed by name but the SDK
 * wants their ids, so the names are translated on the way in and the ids on the way out. Both
 * directions read the store's current packages, hence "store" has to come before the verbs that
 * name one.
 */
#include <stdexcept>

#include "sdk/economy/payments/qv_payments.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

// Holds the subscription to restored payments. It lives in the SDK, not in the order, so that it
// lasts after "store" is done; opening the store again assigns a new one in its place.
struct StoreListening {
  Subscription restored;
};

// The name must match exactly, and the first package that bears it is taken.
Guid PackageNamed(const std::string& name) {
  for (const auto& [id, package] : QVPayments::Store().Packages)
    if (package.Name == name) return id;
  throw std::invalid_argument('"' + name + "\" is no package of the store");
}

// A payment or delivery may refer to a package that the store no longer has; its id is shown then,
// so the entry is not lost.
std::string PackageName(const Guid& id) {
  const QVStore store = QVPayments::Store();
  return store.Packages.Contains(id) ? store.Packages.Find(id)->Name : id.Text();
}

std::string PriceList(const QVStore& store) {
  return Listed(store.Packages, [](const auto& entry) {
    const auto& [id, package] = entry;
    return package.Name + ' ' + package.LocalizedInfo.LocalizedPriceString;
  });
}

// The amount is printed as it is stored, so a price of 4.99 would read "Starter 499 USD".
std::string PaymentText(const QVPayment& payment) {
  return PackageName(payment.PackageId) + ' ' + std::to_string(payment.Amount) + ' ' + payment.Currency;
}

std::string DeliveriesText(const QVUserSubsAndDeliveries& all) {
  return Listed(all.UserDeliveries,
                [](auto& one) { return PackageName(one.PackageId) + ' ' + GoodsText(one.AvailableGoods); });
}

void OpenStore(Order& order) {
  // Subscribes before the store is started, so that a payment restored during the start is heard
  // as well.
  order.driver.sdk.Use<StoreListening>().restored = QVPayments::OnUnprocessedPaymentComplete().On(
      [&news = order.driver.news](const auto& late) { news.push_back("restored " + late.Package.Name); });
  QVPayments::InitStore(order.Telling(PriceList), order.Failed());
}

}  // namespace

Verbs StoreVerbs() {
  return {
      {"store", "starts it, and tells its prices; a purchase that is restored is news", OpenStore},
      {"buy PACKAGE [BUCKET]", "no money moves",
       [](Order& order) { QVPayments::Purchase(PackageNamed(order[0]), order[1], order.Done(), order.Failed()); }},
      {"buy-and-spend PACKAGE ITEMS [BUCKET]", "both in one step",
       [](Order& order) {
         // The items are the second word and the bucket the third, though the call takes the
         // bucket first.
         QVPayments::PurchaseAndDispose(PackageNamed(order[0]), order[2], false, order.Items(1), order.Done(),
                                        order.Failed());
       }},
      {"history", "the payments, in cents",
       [](Order& order) { order.Say(Listed(QVPayments::LocalPurchaseHistory(), PaymentText)); }},
      {"deliveries", "asks the server what is ripe in each subscription",
       [](Order& order) { QVPayments::RetrieveUserSubsAndDeliveries(order.Telling(DeliveriesText), order.Failed()); }},
      {"collect PACKAGE [BUCKET]", "takes it",
       [](Order& order) {
         QVPayments::CollectDeliveries(PackageNamed(order[0]), order[1], order.Done(), order.Failed());
       }},
  };
}

}  // namespace lumora::driver
