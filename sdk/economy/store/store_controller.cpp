/*
 * Joins the package list, the device's store and the payment check into what the game calls to
 * open the store and buy. Opening sends the packages to the device's store and writes its answer
 * back into them before the game gets its view. Buying looks up the package, sends its store id to
 * the device's store, and has the purchase validated before the caller receives it.
 */
#include "sdk/economy/store/store_controller.h"

#include <array>

#include "sdk/economy/queue/tallyhold_exceptions.h"
#include "sdk/session/analytics/analytics_variables.h"

namespace lumora {

StoreController::StoreController(SdkRuntime& sdk, PelagonStoreController& packages,
                                 SubscriptionsController& subscriptions, EngineIAPStoreController& appStore,
                                 PaymentsController& payments, const PaymentsValidator& validator)
    : BaseController(sdk),
      packages(packages),
      subscriptions(subscriptions),
      appStore(appStore),
      payments(payments),
      validator(validator) {}

void StoreController::InitStore(std::function<void(QVStore)> onSuccess, OnFail onFail) {
  const auto onProducts = [this, onSuccess](const std::vector<StoreProductInfo>& products) {
    // Must come before GetApiStore, which would otherwise show availability and prices from before
    // the answer. In a repeated InitStore this applies the first product list to the packages held
    // now.
    packages.UpdateStoreInfo(products);
    if (onSuccess) onSuccess(packages.GetApiStore());
  };
  appStore.InitializeStore(packages.GetStore(), packages.Packages(), onProducts, [onFail](auto reason) {
    // Indexed by the enum's number, so the names must follow its order: StoreNotKnown is 3, the
    // last. A value beyond them makes at() throw.
    constexpr std::array names = {"PurchasingUnavailable", "NoProductsAvailable", "AppNotKnown", "StoreNotKnown"};
    FailWith(onFail, QVStoreInitializeException(names.at(static_cast<size_t>(reason))));
  });
}

bool StoreController::CanPurchase(const Guid& packageId) const {
  const PackageContainer* package = packages.GetPackageById(packageId);
  // Refusal answers nothing when a purchase may start. While another purchase is in flight this is
  // therefore false for every package.
  return package && !appStore.Refusal(package->StoreSpecificId);
}

void StoreController::Purchase(const Guid& packageId, const AnalyticsCustomVariables& analyticsData, OnPaid onSuccess,
                               OnFail onFail) {
  const PackageContainer* found = packages.GetPackageById(packageId);
  if (!found)
    return FailWith(onFail, QVPaymentFailException(QVPaymentFailException::ReasonEnum::ProductUnavailable, packageId));

  // The package is copied, because the list may be replaced before the store answers and the
  // pointer would then dangle.
  const auto onBought = [=, this, package = *found](const StorePurchaseEvent& purchase) {
    const PaymentValidationResult checked = TryToConvertToPayment(purchase, package.Package);
    if (!checked.IsValid()) {
      FailWith(onFail, *checked.Exception);
      // What the callback returns is the answer to the store: Complete lets it close the
      // transaction, Pending keeps it open. For an invalid purchase the validation result decides.
      return checked.AnswerWhenInvalid();
    }
    SafeCallback::Fire(OnPurchase, checked.Payment, package, analyticsData);
    return onSuccess(purchase, checked.Payment);
  };
  appStore.Purchase(found->StoreSpecificId, onBought, onFail);
}

PaymentValidationResult StoreController::TryToConvertToPayment(
    const StorePurchaseEvent& purchase, const backend::tallyhold::MultiStorePackage& package) const {
  // The package id and cost come from the backend's package, not from the store's event.
  return validator.VerifyPurchase(purchase, package.Id.Id, package.AnchorCost);
}

}  // namespace lumora
