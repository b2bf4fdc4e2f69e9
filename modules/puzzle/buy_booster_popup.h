#pragma once
#include <vector>

#include "engine/services/signals.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "framework/contracts/assets.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/shop.h"
#include "modules/puzzle/level_popup.h"
#include "puzzle/view/pre_game_boosters.h"

namespace lumora {

// Sells a few more boosters of one kind, at the configured price.
class ZudaDerBuyPregameBoosterPopupView final : public LevelPopup {
 public:
  static constexpr const char* PopupId = "BuyPregameBoosterPopup";
  struct BuyBoosterDataEntity {
    Guid ItemId;
    std::vector<std::shared_ptr<BoosterConfigEntity>> BoostersConfig;
  };

  Ref<Text> titleLabel, priceAmountLabel, grantAmountLabel;
  Ref<Image> priceIconImage, grantIconImage;
  std::shared_ptr<ShopOpenDataScriptableObject> shopOpenData;

  bool BoosterWasBought() const { return boosterWasBought; }
  void OnBuyButtonClicked();

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Open() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void FindPrice(const BuyBoosterDataEntity& data);

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
  std::shared_ptr<IInventoryItemsInfoManager> itemsInfoManager;
  std::shared_ptr<IShopViewDisplayHandler> shopViewDisplayHandler;
  std::shared_ptr<IAssetsManagerAsync> assetsManagerAsync;
  std::shared_ptr<IPopupViewManager> popupViewManager;
  BaseInventoryItemEntity price, boostersToGrant;
  bool boosterWasBought = false;
};

}  // namespace lumora
