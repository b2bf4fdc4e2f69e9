/*
 * Sits between the game's calls and the device's store, whose answers come later. Initialising
 * gives the store a product list and subscribes to the frame update, and each update passes this
 * object to the store as the listener that results come back through. The products listed then
 * decide whether a purchase is refused or started. One slot holds the purchase in flight with its
 * callbacks, and it is emptied before either callback runs.
 */
#include "sdk/economy/store/engine_iap_store_controller.h"

#include <algorithm>

#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"
#include "sdk/core/settings/settings.h"

namespace lumora {

EngineIAPStoreController::EngineIAPStoreController(SdkRuntime& sdk, std::string appBundleId)
    : BaseController(sdk), appBundleId(std::move(appBundleId)) {}

void EngineIAPStoreController::InitializeStore(StoreKind store, const PackageMap& packages,
                                               std::function<void(const Products&)> onSuccess,
                                               std::function<void(StoreInitializationFailureReason)> onFail) {
  // Once initialised, a further call is answered at once from the stored list, and the packages
  // passed in are not looked at.
  if (products) return SafeCallback::Call(onSuccess, *products);
  if (IsPendingInitialization) return;
  if (store < StoreKind::AppStore || store > StoreKind::AmazonMarketplace) {
    QVDebug::Store.LogError("EngineIAPStoreController" + std::to_string(static_cast<int>(store)) +
                            ":: unsupported store");
    QVDebug::Store.LogError("EngineIAPStoreController:: builder is null. Possibly unsupported store");
    return SafeCallback::Call(onFail, StoreInitializationFailureReason::StoreNotKnown);
  }
  if (!sdk.setup.appStore) return SafeCallback::Call(onFail, StoreInitializationFailureReason::PurchasingUnavailable);

  StoreConfiguration configuration{store, appBundleId};
  for (const auto& [id, container] : packages) {
    // Two packages may share a store id. The store is told of it once, with the title and price of
    // the package that comes first.
    if (std::ranges::count(configuration.Products, container.StoreSpecificId, &StoreConfiguration::Product::Id) > 0)
      continue;
    const auto& package = container.Package;
    const auto* const title = package.Meta.Find("title");
    configuration.Products.push_back({container.StoreSpecificId, title ? *title : package.Name, package.AnchorCost});
  }
  IsPendingInitialization = true;
  onStoreInitialized = std::move(onSuccess);
  onStoreInitializeFailed = std::move(onFail);
  sdk.setup.appStore->Initialize(configuration);
  // The subscription outlives a failed attempt. A second one after a retry would pass the frame
  // time to the store twice.
  if (!updating) {
    updating = sdk.behaviour.ApplicationUpdate(
        [this](float deltaTime, DateTime) { sdk.setup.appStore->Update(deltaTime, *this); });
  }
}

void EngineIAPStoreController::OnInitialized(const Products& listed) {
  IsPendingInitialization = false;
  products = listed;
  SafeCallback::Call(std::exchange(onStoreInitialized, {}), *products);
}

void EngineIAPStoreController::OnInitializeFailed(InitializationFailureReason reason) {
  IsPendingInitialization = false;
  // The cast goes by number, so both enums must keep their shared reasons at the same values.
  SafeCallback::Call(std::exchange(onStoreInitializeFailed, {}), static_cast<StoreInitializationFailureReason>(reason));
}

std::optional<QVPaymentFailException::ReasonEnum> EngineIAPStoreController::Refusal(const std::string& id) const {
  using enum QVPaymentFailException::ReasonEnum;
  if (inFlight) return ExistingPurchasePending;
  if (!products) return StoreNotInited;
  const auto product = std::ranges::find(*products, id, &StoreProductInfo::Id);
  if (product == products->end() || !product->AvailableToPurchase) return ProductUnavailable;
  return std::nullopt;
}

void EngineIAPStoreController::Purchase(const std::string& id, Taker onSuccess, OnFail onFail) {
  if (const auto reason = Refusal(id))
    return SafeCallback::Call(onFail, std::make_exception_ptr(QVPaymentFailException(*reason, id)));
  // The slot is filled before the store is asked, so that the answer finds its callbacks however
  // soon it comes.
  inFlight = {id, std::move(onSuccess), std::move(onFail)};
  sdk.setup.appStore->InitiatePurchase(id);
}

PurchaseProcessingResult EngineIAPStoreController::ProcessPurchase(const StorePurchaseEvent& purchase) {
  const StoreProductInfo& product = purchase.PurchasedProduct;
  // An old transaction of the awaited product that is reported again goes to
  // UnprocessedPurchaseFound, and the slot stays filled for the real answer.
  const bool isAwaited =
      inFlight && inFlight->productId == product.Id && !(IsRepeated && IsRepeated(product.TransactionId));
  const Taker taker = isAwaited ? std::exchange(inFlight, {})->onSuccess : UnprocessedPurchaseFound;
  return taker ? taker(purchase) : PurchaseProcessingResult::Pending;
}

void EngineIAPStoreController::OnPurchaseFailed(const std::string& productId, PurchaseFailureReason reason) {
  if (!inFlight) return;
  const QVPaymentFailException failure(PaymentFailReasonMapper::Map(reason), productId);
  // Emptying the slot first lets the callback start another purchase without being refused with
  // ExistingPurchasePending.
  SafeCallback::Call(std::exchange(inFlight, {})->onFail, std::make_exception_ptr(failure));
}

void EngineIAPStoreController::ConfirmPendingPurchase(const std::string& transactionId) {
  if (sdk.setup.appStore) sdk.setup.appStore->ConfirmPendingPurchase(transactionId);
}

}  // namespace lumora
