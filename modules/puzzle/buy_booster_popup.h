/*
 * Declares the popup that sells a pack of one booster, with the data it is opened with.
 * Initialized works out the price and the pack, OnBuyButtonClicked trades one for the other, and
 * BoosterWasBought tells whether that has happened.
 */
#pragma once
#include <vector>

#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/assets.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/shop.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"
#include "modules/puzzle/not_enough_crystals_popup.h"
#include "puzzle/view/pre_game_boosters.h"

namespace lumora {

struct BuyBoosterDataEntity {
  Guid ItemId;
  // Searched for the first entry with this ItemId; if there is none, the popup uses a price of its
  // own.
  std::vector<std::shared_ptr<BoosterConfigEntity>> BoostersConfig;
};

// Sells a few more boosters of one kind, at the configured price.
class ZudaDerBuyPregameBoosterPopupView final : public Popup<"BuyPregameBoosterPopup", BuyBoosterDataEntity> {
 public:
  Ref<Text> titleLabel, priceAmountLabel, grantAmountLabel;
  Ref<Image> priceIconImage, grantIconImage;
  // Handed to currencyOffer when the player cannot pay.
  std::shared_ptr<ShopOpenDataScriptableObject> shopOpenData;

  // True from just before the trade until the popup is initialized again.
  bool BoosterWasBought() const { return boosterWasBought; }
  void OnBuyButtonClicked();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;
  void FindPrice(const BuyBoosterDataEntity& data);

  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
  std::shared_ptr<IInventoryItemsInfoManager> itemsInfoManager;
  std::shared_ptr<ILocalizationManager> localization;
  CurrencyOffer currencyOffer;
  // What is paid and what is given for it, each an item with its amount; set by FindPrice.
  BaseInventoryItemEntity price, boostersToGrant;
  bool boosterWasBought = false;
};

}  // namespace lumora
