#pragma once
#include <functional>
#include <memory>
#include <string>

#include "framework/popups/popup.h"

namespace lumora {

class Button;
class ChestIcon;
class Text;
struct ILocalizationManager;
struct NotEnoughCurrencySignal;
struct OpenChestOutsideSlotAttemptSignal;

struct NotEnoughSlotsEntity {
  std::function<bool()> OnBuyClick;  // whether it was paid
  Callback OnCloseClick;             // the chest is given up
  std::string ChestName, ChestId;
  int GemsToPurchase = 0;
};

// Offers a chest for which no slot is free. Only an answer closes it.
class NotEnoughSlotsPopup final : public Popup<"NotEnoughSlots", NotEnoughSlotsEntity> {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void CheckContent(ContentCheck& check) const override;
  void Created() override;

 private:
  void Initialized() override;

  Ref<Text> priceText, chestNameText;
  Ref<Button> purchaseBtn, closeBtn;
  Ref<ChestIcon> chestIcon;
  std::shared_ptr<ILocalizationManager> localization;
};

class ChestPopupsViewManager {
 public:
  void Inject(Injector& needs) { popups.Inject(needs); }
  void OpenNotEnoughSlots(const OpenChestOutsideSlotAttemptSignal& offer);
  void OpenNotEnoughCurrency(const NotEnoughCurrencySignal&);

 private:
  PopupOpener popups;
};

}  // namespace lumora
