/*
 * Looks a package up in the store's list and hands the purchase to the SDK. A purchase by plain id
 * goes straight through, while one of an offer also opens a pending transaction and gathers
 * analytics under the same transaction id. Once sold, the caller's success comes first, and the
 * signal that the inventory has changed comes last.
 */
#include "modules/shop/shop_purchaser.h"

#include "framework/utilities/failures.h"

namespace lumora {
namespace {

// Null, and the failure is told, when the store does not list it.
std::optional<QVPackage> FindPackage(const Guid& id, const OnFailure& failure) {
  // The store is a local copy, so the package is returned by value; a pointer into it would not
  // outlive this call.
  const QVStore store = QVPayments::Store();
  if (const QVPackage* const package = store.Packages.Find(id)) return *package;
  Call(failure, std::out_of_range("Can't find package id = " + id.Text()));
  return {};
}

}  // namespace

void ShopPurchaser::Inject(Injector& needs) {
  needs(inventoryManager);
  needs(itemsManager);
  needs(signalBus);
  needs.Optional(levelsTracker);
}

void ShopPurchaser::Purchase(const std::string& packageId, const std::string& bucket, Success success,
                             OnFailure failure) {
  // Text that cannot be parsed is looked up as Guid(), so it takes the same path to the failure as
  // an unlisted id.
  const auto package = FindPackage(Guid::Parse(packageId).value_or(Guid()), failure);
  if (!package) return;
  // The bus is captured by itself, so the callback does not depend on this purchaser still being
  // there.
  const auto bought = [success, bus = signalBus](const StorePurchaseEvent& purchase) {
    Call(success, std::make_shared<StorePurchaseEvent>(purchase));
    bus->Fire(InventoryUpdatedSignal{});
  };
  QVPayments::Purchase(package->Id, bucket, bought, Telling(failure));
}

void ShopPurchaser::Purchase(const OfferPurchaseEntity& purchase, const std::string& bucket, Success success,
                             OnFailure failure) {
  const auto package = FindPackage(purchase.OfferConfigEntity->TallyholdPackageId, failure);
  if (!package) return;
  const Guid transaction = Guid::New();
  Items goods;
  for (const auto& good : package->Goods) goods.push_back({good.ItemId, good.Amount});
  const auto data = AnalyticsOf(purchase, *package, transaction);
  // The transaction is announced before the store is asked. Its completion is called only from the
  // sale below, after the caller's success and before InventoryUpdatedSignal; a failed purchase
  // does not call it.
  const Callback complete = itemsManager->AddPendingPaymentTransaction(goods, transaction);
  const auto bought = [success, complete, bus = signalBus](const StorePurchaseEvent& sold) {
    Call(success, std::make_shared<StorePurchaseEvent>(sold));
    Call(complete);
    bus->Fire(InventoryUpdatedSignal{});
  };
  QVPaymentsGenerated::Purchase(package->Id, bucket, data, bought, Telling(failure));
}

void ShopPurchaser::PurchaseAndDispose(const std::shared_ptr<QVPackage>& package, const std::string& bucket,
                                       bool disposeAll, const std::vector<QVInventoryItemAmountPair>& spend,
                                       Success success, OnFailure failure) {
  const auto bought = [=, bus = signalBus](const StorePurchaseEvent& purchase) {
    Call(success, std::make_shared<StorePurchaseEvent>(purchase));
    // When everything is disposed of, no update of the inventory is signalled from here.
    if (!disposeAll) bus->Fire(InventoryUpdatedSignal{});
  };
  QVPaymentsGenerated::PurchaseAndDispose(package->Id, bucket, disposeAll, spend, {}, bought, Telling(failure));
}

QVPaymentsGenerated::AnalyticsData ShopPurchaser::AnalyticsOf(const OfferPurchaseEntity& purchase,
                                                              const QVPackage& package, const Guid& transaction) {
  const auto shop = purchase.AnalyticsShopViewData;  // nothing when it was not bought in the shop
  const auto preceding = shop ? shop->PrecedingAction() : nullptr;
  const std::string action = preceding ? preceding->Description() : "";

  QVPaymentsGenerated::AnalyticsData data;
  // This replaces the whole of data, so it must stay ahead of the fields filled in below. The
  // tracker is optional, and purchases that follow other actions carry no level.
  if (levelsTracker && (action == "OutOfMoves" || action == "BuyBoosts"))
    data = levelsTracker->GetCurrentLevelPaymentsAnalyticsData();
  data.MiscInfo = data.CurrencySink = std::nullopt;

  TransactionEntity::Amounts goods;
  for (const auto& good : package.Goods) goods[good.ItemId] = good.Amount;
  // The balance is read before the purchase starts, so the goods are not in it yet and stand apart
  // as the source.
  const TransactionEntity amounts(inventoryManager->GetCurrencyBalance(), {}, goods, {}, transaction);
  data.CurrencyBalance = amounts.GetCurrencyBalanceText();
  data.CurrencySource = amounts.GetCurrencySourceText();
  data.TransactionId = transaction.Text();
  data.OfferId = purchase.OfferConfigEntity->Id();
  data.SectionId = purchase.OfferConfigEntity->SectionId;
  data.GroupId = purchase.GroupId;
  if (preceding) data.PrecedingAction = action;
  if (shop) data.ShopType = shop->ShopType();
  constexpr int Purchased = 3;
  data.ActionType = Purchased;
  return data;
}

}  // namespace lumora
