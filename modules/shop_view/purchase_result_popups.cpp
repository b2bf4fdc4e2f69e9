/*
 * Fills the two popups that end a purchase. Success hands the offer to its rewards. Failure turns
 * the exception into a type, looks for a matching entry among its configured texts, and falls back
 * on the standard keys for whatever that entry lacks. An exception of no known class counts as
 * Unknown.
 */
#include "modules/shop_view/purchase_result_popups.h"

#include <algorithm>

#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "sdk/core/settings/qv_inventory_item.h"
#include "sdk/economy/payments/qv_payment.h"

namespace lumora {
namespace {

// The store's reasons have the same names and numbers.
PurchaseFailureType TypeOf(const std::exception& error) {
  if (const auto* refusal = dynamic_cast<const QVPaymentFailException*>(&error))
    return static_cast<PurchaseFailureType>(refusal->Reason);
  if (dynamic_cast<const ShopPurchaseSoftCurrencyFailure*>(&error)) return PurchaseFailureType::NotEnoughSoftCurrency;
  if (dynamic_cast<const ShopPurchaseNoInternetFailure*>(&error)) return PurchaseFailureType::NoInternet;
  return PurchaseFailureType::Unknown;
}

}  // namespace

void LumoraShopPurchaseSuccess::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("Rewards", rewards);
}

void LumoraShopPurchaseFail::PurchaseErrorLocalizationMap::Describe(Fields& fields) {
  fields("Error", Error);
  fields("Item", Item);
  fields("MessageLocalizationKey", MessageLocalizationKey);
  fields("TitleLocalizationKey", TitleLocalizationKey);
}

void LumoraShopPurchaseFail::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("Title", title);
  fields("FailureMessage", failureMessage);
  fields("StandardTitle", standardTitle);
  fields("StandardFailureMessage", standardFailureMessage);
  fields("ErrorLocalizationKeys", errorLocalizationKeys);
}

void LumoraShopPurchaseFail::Inject(Injector& needs) {
  needs(localization);
  needs(catalogue);
}

void LumoraShopPurchaseFail::Initialized() {
  if (!failureMessage) return ZemblaLogger::LogError(Owner().name + " has no FailureMessage text");
  const auto& [error, offer] = Data();
  // Without an error the text of the template stays. The offer must be there in any case, as its
  // id is logged.
  if (!error) {
    return ZemblaLogger::LogError(Owner().name + " is missing FailureMessage contents for purchase: " + offer->Id());
  }
  const auto* const price = PriceInItems(*offer);
  // The first match wins, so an entry for one item has to stand before the general one for the
  // same error; placed after it, it is never reached.
  const auto known = std::ranges::find_if(errorLocalizationKeys, [&](const PurchaseErrorLocalizationMap& entry) {
    return entry.Error == TypeOf(*error) && (entry.Item.empty() || (price && price->Item->Name == entry.Item));
  });
  // The default entry has neither key, so both calls of value_or below take the standard ones.
  const PurchaseErrorLocalizationMap keys =
      known == errorLocalizationKeys.end() ? PurchaseErrorLocalizationMap() : *known;
  // An offer for money has no item, and "{0}" in the message then becomes empty.
  const auto item = price ? catalogue->GetItemById(price->Item->Id) : std::nullopt;
  failureMessage->text =
      Replace(localization->GetTranslation(keys.MessageLocalizationKey.value_or(standardFailureMessage)), "{0}",
              item ? localization->GetTranslation(item->NameForDisplay) : "");
  failureMessage->Owner().SetActive(true);
  const std::string heading = localization->GetTranslation(keys.TitleLocalizationKey.value_or(standardTitle));
  if (title && !heading.empty()) title->text = heading;
}

}  // namespace lumora
