#include "modules/customization/customization_button.h"

#include "engine/assets/content_check.h"
#include "engine/services/container.h"

namespace lumora {

void PlayerCustomizationButtonManager::Inject(Injector& needs) {
  popups.Inject(needs);
  needs(playerCustomizationManager);
}

void PlayerCustomizationButtonManager::OpenCustomizationPopup() {
  popups.Open<CustomizationPopup>({CustomizationWindowManager::WindowType::InGame},
                                  {.OpenBehaviour = OpenBehaviour::Queue});
}

void PlayerCustomizationButtonView::Describe(Fields& fields) {
  fields("NewItemsSign", NewItemsSign);
  fields.Operation("OpenCustomizationPopup", &PlayerCustomizationButtonView::OpenCustomizationPopup);
}

void PlayerCustomizationButtonView::CheckContent(ContentCheck& check) const {
  check.MustCall(*this, "OpenCustomizationPopup");
}

void PlayerCustomizationButtonView::Inject(Injector& needs) {
  std::shared_ptr<Container> container;
  needs(container, "PlayerCustomizationContainer");
  buttonManager = container->Get<PlayerCustomizationButtonManager>();
}

void PlayerCustomizationButtonView::Created() {
  Keep(buttonManager->onItemsNewStateChanged.On([this](bool isAnyNew) { NewItemsSign->SetActive(isAnyNew); }));
  NewItemsSign->SetActive(buttonManager->IsAnyItemIsNew());
}

}  // namespace lumora
