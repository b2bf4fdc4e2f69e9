#pragma once
#include "engine/ui/image.h"
#include "framework/contracts/inventory.h"
#include "ui/popups/animated_popup.h"

namespace lumora {

// Tells the player what there is too little of.
class NotEnoughHardCurrencyPopupView final : public AnimatedPopup {
 public:
  Ref<Image> iconImage;
  std::string itemName;

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Enabled() override;
  void Reset() override {}

 private:
  std::shared_ptr<IItemsIconsManager> iconsManager;
  std::shared_ptr<IInventoryItemsInfoManager> itemsManager;
};

}  // namespace lumora
