#pragma once
#include "framework/contracts/assets.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/shop.h"
#include "modules/puzzle/level_popup.h"
#include "puzzle/view/hud.h"

namespace lumora {

class FieldScaler;
class Match3Controller;

// Offers more moves for crystals. Whoever opened it looks afterwards whether they were bought.
class ZudaDerOutOfMovesPopup final : public LevelPopup {
 public:
  Ref<Text> movesLabel, perlsLabel;
  Ref<ScoresPanel> scoresPanel;  // what is still to be done
  std::shared_ptr<ShopOpenDataScriptableObject> shopOpenData;

  void OnPlayButtonHandler();  // buys

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void Open() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void ShowOffer();
  void ShowGoals();

  std::shared_ptr<IAssetsManagerAsync> assetsManagerAsync;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IPopupViewManager> popupViewManager;
  std::shared_ptr<IShopViewDisplayHandler> shopViewDisplayHandler;
  std::shared_ptr<SignalBus> signalBus;

  Ref<Match3Controller> cachedController;
  Ref<FieldScaler> fieldScaler;
  std::shared_ptr<ZudaDerOutOfMovesPopupViewEntity> cachedEntity;
};

}  // namespace lumora
