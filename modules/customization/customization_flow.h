/*
 * Declares the manager that starts the customization popup and tells from the saved name whether
 * the player has been through it.
 */
#pragma once
#include "modules/customization/customization_window.h"

namespace lumora {

// How the story comes to the screen.
class CustomizationFlowManager final : public ICustomizationFlowManager {
 public:
  void Inject(Injector& needs);
  void StartCustomization(Callback onComplete) override;
  // Needs Inject to have run first.
  bool HasCompletedCustomization() override { return !customizationManager->Name().empty(); }

 private:
  PopupOpener popups;
  std::shared_ptr<IPlayerCustomizationManager> customizationManager;
};

}  // namespace lumora
