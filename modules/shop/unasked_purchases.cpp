/*
 * Turns payments that complete unasked into the signal of a hard currency purchase. The inventory
 * signal goes out at once; the thanks follow directly after the welcome and are queued before it.
 */
#include "modules/shop/unasked_purchases.h"

#include <utility>

#include "engine/services/container.h"
#include "sdk/economy/payments/qv_payments.h"

namespace lumora {

void UnaskedPurchases::Inject(Injector& needs) { needs(signalBus); }

void UnaskedPurchases::OnSdkStarts(const OnBeforeQVSDKInitSignal&) {
  arriving = QVPayments::OnUnprocessedPaymentComplete().On([this](const QVUnprocessedPurchaseInfo& purchase) {
    signalBus->Fire(InventoryUpdatedSignal{});
    // The offer is made up for the thanks and carries nothing but the package id.
    const auto offer =
        std::make_shared<OfferConfigEntity>(OfferConfigEntity{.TallyholdPackageId = purchase.Package.Id});
    wasWelcomed ? Thank(offer) : waiting.push_back(offer);
  });
}

void UnaskedPurchases::OnWelcomed(const OnPreloaderCompletePopupClosedSignal&) {
  wasWelcomed = true;
  // The queue is emptied before the first thanks, so a repeated welcome thanks nobody twice.
  for (const Offer& offer : std::exchange(waiting, {})) Thank(offer);
}

void UnaskedPurchases::Thank(const Offer& offer) { signalBus->Fire(OnHardCurrencyPurchaseSuccessSignal{{offer}}); }

}  // namespace lumora
