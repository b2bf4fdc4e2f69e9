#pragma once
#include "modules/customization/customization_manager.h"
#include "modules/customization/customization_window.h"

namespace lumora {

// What a button needs that opens the screen for the saved figure.
class PlayerCustomizationButtonManager {
 public:
  Event<bool> onItemsNewStateChanged;

  void Inject(Injector& needs);
  bool IsAnyItemIsNew() const { return playerCustomizationManager->IsAnyItemNew(); }
  void SetAnyItemNewState(bool isAnyNew) { onItemsNewStateChanged.Fire(isAnyNew); }
  void OpenCustomizationPopup();

 private:
  PopupOpener popups;
  std::shared_ptr<IPlayerCustomizationManager> playerCustomizationManager;
};

class PlayerCustomizationButtonView final : public Component {
 public:
  void OpenCustomizationPopup() { buttonManager->OpenCustomizationPopup(); }

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
  void Inject(Injector& needs) override;
  void Created() override;

 private:
  Ref<Object> NewItemsSign;  // shows while something in the wardrobe is new
  std::shared_ptr<PlayerCustomizationButtonManager> buttonManager;
};

}  // namespace lumora
