/*
 * Brings the store up and sees an offer through to exactly one kind of ending, told as signals on
 * the bus. Starting the store waits for the SDK first. An offer goes either to the store, after a
 * check that the backend can be reached, or to a trade of items that is settled on the spot.
 * Failures of both ways meet in Fail.
 */
#include "modules/shop/shop_manager.h"

#include "base/zembla_logger.h"
#include "engine/device/device.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/core/time/qv_time.h"
#include "sdk/economy/payments/qv_payments.h"
#include "sdk/whole/qv_api.h"

namespace lumora {

void ShopManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(itemsManager);
  needs(inventoryManager);
  needs(shopPurchaser);
}

// --- the store

std::vector<std::shared_ptr<QVPayment>> ShopManager::GetLocalPurchaseHistory() {
  std::vector<std::shared_ptr<QVPayment>> history;
  if (!QVApi::IsInit()) return history;
  for (QVPayment& payment : QVPayments::LocalPurchaseHistory())
    history.push_back(std::make_shared<QVPayment>(std::move(payment)));
  return history;
}

bool ShopManager::IsInitialized() { return QVApi::IsInit() && QVPayments::IsStoreInitialized(); }

void ShopManager::InitializeStore(Callback success, OnFailure failure) {
  // A call that comes while a start is running or after it has succeeded is dropped along with its
  // callbacks. The flag is raised before the wait for the SDK, so a second call cannot subscribe
  // again.
  if (initializationInProgress || IsInitialized()) return;
  initializationInProgress = true;
  if (QVApi::IsInit()) return StartStore(std::move(success), std::move(failure));
  sdkStarts = QVApi::OnInit().On([this, success, failure] {
    // One start of the SDK is enough, so the subscription ends before the store is asked.
    sdkStarts.End();
    StartStore(success, failure);
  });
}

void ShopManager::StartStore(Callback success, OnFailure failure) {
  QVPayments::InitStore(
      [this, success](const QVStore&) {
        // The flag goes down before the signal and the callback, so listeners already see the
        // start as finished.
        initializationInProgress = false;
        ZemblaLogger::Log("Store initialized.");
        signalBus->Fire(OnStoreInitializedSignal{});
        Call(success);
      },
      [this, failure](std::exception_ptr error) {
        // With the flag down and the store not initialised, InitializeStore can be called again,
        // which the start-up command's loop relies on.
        initializationInProgress = false;
        const std::exception& reason = *FailureAs<std::exception>(error);
        ZemblaLogger::LogWarning(std::string("Store initialization failed. ") + reason.what());
        Call(failure, reason);
      });
}

// --- offers

void ShopManager::OfferPurchaseRequest(const OfferPurchaseEntity& purchase) {
  signalBus->Fire(OnPurchaseStartedSignal{});
  const Offer& offer = purchase.OfferConfigEntity;
  // The package for money wins when an offer has both.
  if (!offer->TallyholdPackageId.IsEmpty()) return BuyForMoney(purchase);
  if (offer->SoftCurrencyPackage) return BuyForItems(purchase);
  ZemblaLogger::LogError("Offer misconfigured, missing TH package and soft currency package info");
  Fail(offer, std::make_shared<QVPaymentFailException>(QVPaymentFailException::ReasonEnum::Unknown, Guid()));
}

void ShopManager::Fail(const Offer& offer, std::shared_ptr<const std::exception> error) {
  signalBus->Fire(OnPurchaseFailSignal{std::move(error), offer});
}

void ShopManager::BuyForMoney(const OfferPurchaseEntity& purchase) {
  const Offer& offer = purchase.OfferConfigEntity;
  const std::string package = offer->TallyholdPackageId.Text();
  ZemblaLogger::Log("buy offer button pressed :" + package);
  signalBus->Fire(OnHardCurrencyPurchaseInitiatedSignal{purchase});

  // The answers may come after this method has returned, so the lambdas hold copies of the
  // purchase, the offer and the package text instead of references to the caller's.
  const auto tellNoInternet = [=, this] {
    const auto failure = std::make_shared<ShopPurchaseNoInternetFailure>(package);
    ZemblaLogger::LogWarning(failure->what());
    Fail(offer, failure);
  };
  // A device that knows it has no network gets its failure right here, without waiting for the
  // server.
  if (Device::Current().reachability() == Reachability::None) return tellNoInternet();
  // The time itself does not matter: an answer proves that the backend can count the purchase.
  constexpr int Patience = 30;
  QVTime::GetServerTime(
      Patience, [=, this](DateTime) { PurchasePackage(purchase); },
      [tellNoInternet](std::exception_ptr) { tellNoInternet(); });
}

void ShopManager::PurchasePackage(const OfferPurchaseEntity& purchase) {
  shopPurchaser->Purchase(
      purchase, "",
      [=, this](const std::shared_ptr<StorePurchaseEvent>& bought) {
        if (bought)
          ZemblaLogger::Log("Purchase success");
        else
          ZemblaLogger::LogError("Purchase success but success object is null");
        signalBus->Fire(OnHardCurrencyPurchaseSuccessSignal{purchase});
      },
      [=, this](const std::exception& error) {
        // Only a QVPaymentFailException carries a reason. A harmless one or a declined payment is
        // an ordinary outcome and is logged as plain text, while the others, and exceptions of
        // another type, are logged as errors.
        const auto* const refusal = dynamic_cast<const QVPaymentFailException*>(&error);
        if (refusal &&
            (refusal->IsHarmless() || refusal->Reason == QVPaymentFailException::ReasonEnum::PaymentDeclined))
          ZemblaLogger::Log("Purchase failed: {0}", {error.what()});
        else
          ZemblaLogger::LogError("Purchase failed: {0}", {error.what()});
        // The error is only lent to this callback, so the signal gets its own copy. For another
        // type of exception the signal's Error is null, and listeners must check for that.
        Fail(purchase.OfferConfigEntity, refusal ? std::make_shared<QVPaymentFailException>(*refusal) : nullptr);
      });
}

void ShopManager::BuyForItems(const OfferPurchaseEntity& purchase) {
  const SoftCurrencyPackageEntity& package = *purchase.OfferConfigEntity->SoftCurrencyPackage;
  const auto asItems = [](const std::vector<SoftCurrencyItemAndAmountEntity>& list) {
    Items items;
    for (const auto& [item, amount] : list) items.push_back({item->Id, amount});
    return items;
  };
  const Items costs = asItems(package.Costs);
  // Nothing is traded unless all costs can be paid, so a refused offer leaves the inventory as it
  // was.
  if (!CanPay(costs)) {
    ZemblaLogger::Log("Purchase failed: {0} Not enough resources", {package.SoftCurrencyPackageId});
    return Fail(purchase.OfferConfigEntity,
                std::make_shared<ShopPurchaseSoftCurrencyFailure>(package.SoftCurrencyPackageId));
  }
  const Transaction trade = itemsManager->Trade(asItems(package.Items), costs, "", "");
  signalBus->Fire(OnSoftCurrencyPurchaseSuccessSignal{purchase, trade});
  ZemblaLogger::Log("Purchase success");
}

// An item may be named more than once.
bool ShopManager::CanPay(const Items& costs) {
  OrderedMap<Guid, int64_t> sums;
  // The costs are summed by item first: 5 and 4 crystals would pass one by one against a balance
  // of 8, but their sum of 9 does not.
  for (const auto& [id, amount] : costs) sums[id] += amount;
  for (const auto& [id, sum] : sums)
    if (inventoryManager->SpendableAmountOf(id) < sum) return false;
  return true;
}

}  // namespace lumora
