// TallyholdController as the facade of payments sees it.
#include "sdk/core/settings/settings.h"
#include "sdk/economy/inventory/inventory_controller.h"
#include "sdk/economy/payments/purchase_controller.h"
#include "sdk/economy/payments/qv_payments.h"
#include "sdk/economy/queue/tallyhold_controller.h"
#include "sdk/session/clients/tallyhold_clients.h"

namespace lumora {
namespace {

UnprocessedPurchase OrderOf(const Guid& package, const std::string& bucket, const AnalyticsCustomVariables* variables) {
  return {package, bucket, variables ? std::optional(*variables) : std::nullopt};
}

}  // namespace

void TallyholdController::BuildStore(const TallyholdClients& clients, TraitsController& traits) {
  QVPayments::Kept& game = sdk.Use<QVPayments::Kept>();
  auto& storage = sdk.Build<UnprocessedPurchaseStorage>();
  auto& payments = sdk.Build<PaymentsController>(clients.Payments, traits, *this);
  auto& packages = sdk.Build<PelagonStoreController>(clients.Packages, game.customStoreIdentifierPolicy);
  auto& subscriptions = sdk.Build<SubscriptionsController>(clients.Subscription);
  auto& validator = sdk.Build<PaymentsValidator>(packages.GetStore(), game.googlePublicKey, game.appleRootCert,
                                                 sdk.setup.appBundleId);
  auto& appStore = sdk.Build<EngineIAPStoreController>(sdk.setup.appBundleId);
  storeController = &sdk.Build<StoreController>(packages, subscriptions, appStore, payments, validator);
  purchaseController = &sdk.Build<PurchaseController>(*this, *storeController, storage);

  storeController->OnPurchase.On([this](const auto&... told) { OnPurchase.Fire(told...); }).Forever();
  // The store is started, and the queue, only once the SDK is initialised: this never comes sooner.
  const auto tellGame = [&game](const PackageContainer& package, const std::string& bucket) {
    SafeCallback::Fire(game.unprocessedPaymentComplete, QVUnprocessedPurchaseInfo{bucket, package.ToApiPackage()});
  };
  purchaseController->OnUnprocessedPaymentComplete.On(tellGame).Forever();
}

void TallyholdController::InitStore(std::function<void(QVStore)> onSuccess, OnFail onFail) {
  storeController->InitStore(std::move(onSuccess), std::move(onFail));
}

bool TallyholdController::IsStoreInitialized() const { return storeController->appStore.IsInitialized(); }

QVStore TallyholdController::GetStore() { return storeController->packages.GetApiStore(); }

void TallyholdController::PurchasePackage(const Guid& packageId, const std::string& bucket,
                                          const AnalyticsCustomVariables* variables, OnBought onSuccess,
                                          OnFail onFail) {
  purchaseController->Purchase(OrderOf(packageId, bucket, variables), std::move(onSuccess), std::move(onFail));
}

void TallyholdController::PurchasePackageAndDisposeItems(const Guid& packageId, const std::string& bucket,
                                                         const AnalyticsCustomVariables* variables, bool disposeAll,
                                                         const Items& disposeItems, OnBought onSuccess, OnFail onFail) {
  UnprocessedPurchase order = OrderOf(packageId, bucket, variables);
  order.AndDispose = {disposeAll, inventoryController->ConvertToInternalItems(disposeItems)};
  purchaseController->Purchase(order, std::move(onSuccess), std::move(onFail));
}

std::vector<QVPayment> TallyholdController::GetUserPayments() const {
  return storeController->payments.GetUserPayments();
}

QVUserSubsAndDeliveries TallyholdController::GetUserSubsAndDeliveries() const {
  return storeController->subscriptions.GetUserSubsAndDeliveries();
}

void TallyholdController::RetrieveUserSubsAndDeliveries(std::function<void(QVUserSubsAndDeliveries)> onSuccess,
                                                        OnFail onFail) {
  const auto request = std::make_shared<RetrieveSubsAndDeliveriesRequest>();
  request->OnSuccess = std::move(onSuccess);
  request->OnFail = std::move(onFail);
  AddQueueRequest(request);
}

void TallyholdController::Collect(const Guid& packageId, const std::string& bucket,
                                  std::function<void(QVUserInventory)> onSuccess, OnFail onFail) {
  const auto request = std::make_shared<CollectRequest>();
  request->PackageId = {.Id = packageId, .App = sdk.Settings().AppId()};
  request->BucketId = inventoryController->GenerateBucketIdForRequest(bucket);
  request->OnSuccess = std::move(onSuccess);
  request->OnFail = std::move(onFail);
  AddQueueRequest(request);
}

}  // namespace lumora
