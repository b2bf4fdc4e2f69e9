#pragma once
#include "engine/services/signals.h"
#include "framework/contracts/assets.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/shop.h"
#include "modules/puzzle/not_enough_crystals_popup.h"
#include "puzzle/view/level_end.h"
#include "puzzle/view/panels/hud.h"

namespace lumora {

class FieldScaler;
class Match3Controller;

// Offers more moves for crystals. Whoever opened it looks afterwards whether they were bought.
class ZudaDerOutOfMovesPopup final : public OutOfMovesPopup {
 public:
  Ref<Text> movesLabel, perlsLabel;
  Ref<ScoresPanel> scoresPanel;  // what is still to be done
  Ref<Object> boardFrame;        // what the window leaves free: there the board is to be seen
  std::shared_ptr<ShopOpenDataScriptableObject> shopOpenData;

  void OnPlayButtonHandler();  // buys

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Open() override;
  void CheckContent(ContentCheck& check) const override;

 private:
  void Initialized() override;
  void ShowBoard();
  void ShowGoals();

  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IItemsManager> itemsManager;
  CurrencyOffer currencyOffer;
  std::shared_ptr<SignalBus> signalBus;

  Ref<Match3Controller> cachedController;
  Ref<FieldScaler> fieldScaler;
};

}  // namespace lumora
