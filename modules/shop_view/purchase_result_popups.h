#pragma once
#include <vector>

#include "framework/contracts/shop.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"
#include "modules/shop_view/offer_template.h"

namespace lumora {

// What a purchase has come to. The error may be null for a failure that nobody can explain.
struct ShopViewPurchaseCallbackEntity {
  std::shared_ptr<const std::exception> Error;
  Offer PurchasedOffer;
};

class LumoraShopPurchaseSuccess final : public Popup<"ShopPurchaseSuccess", ShopViewPurchaseCallbackEntity> {
 public:
  void Describe(Fields& fields) override;

 private:
  void Initialized() override { rewards->Setup(Data().PurchasedOffer); }
  Ref<LumoraOfferRewards> rewards;
};

// clang-format off
enum class PurchaseFailureType { PurchaseIAPNotFound, StoreNotInited, UnsupportedPlatform, PurchasingUnavailable,
                                 ExistingPurchasePending, ProductUnavailable, SignatureInvalid, UserCancelled,
                                 PaymentDeclined, DuplicateTransaction, InvalidReceipt, Unknown, NotEnoughSoftCurrency,
                                 NoInternet };
template <>
inline constexpr std::string_view EnumNames<PurchaseFailureType>[] = {
    "PurchaseIAPNotFound", "StoreNotInited", "UnsupportedPlatform", "PurchasingUnavailable", "ExistingPurchasePending",
    "ProductUnavailable", "SignatureInvalid", "UserCancelled", "PaymentDeclined", "DuplicateTransaction",
    "InvalidReceipt", "Unknown", "NotEnoughSoftCurrency", "NoInternet"};
// clang-format on

// Tells in the player's words why nothing was bought. "ShopNotEnoughCurrency" leads to this view, too.
class LumoraShopPurchaseFail final : public Popup<"ShopPurchaseFail", ShopViewPurchaseCallbackEntity> {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;

 private:
  struct PurchaseErrorLocalizationMap {
    PurchaseFailureType Error{};
    std::string Item;                                                         // only where this is the price; or empty
    std::optional<std::string> MessageLocalizationKey, TitleLocalizationKey;  // none: the standard ones
    void Describe(Fields& fields);
  };
  void Initialized() override;

  Ref<Text> title, failureMessage;
  std::string standardTitle = "Purchase Failed";
  std::string standardFailureMessage = "There was an issue with your transaction. Your Payment was not processed.";
  std::vector<PurchaseErrorLocalizationMap> errorLocalizationKeys;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<IInventoryItemsInfoManager> catalogue;
};

}  // namespace lumora
