/*
 * Opens the customization popup in its start mode and passes the caller's callback on to it. Other
 * modules reach it through ICustomizationFlowManager.
 */
#include "modules/customization/customization_flow.h"

#include "engine/services/container.h"

namespace lumora {

void CustomizationFlowManager::Inject(Injector& needs) {
  popups.Inject(needs);
  needs(customizationManager);
}

void CustomizationFlowManager::StartCustomization(Callback onComplete) {
  // The callback hangs on failure as well as on closing, so a caller that waits for it goes on
  // either way.
  popups.Open<CustomizationPopup>({CustomizationWindowManager::WindowType::Start},
                                  {.HideFader = true,
                                   .OpenBehaviour = OpenBehaviour::Queue,
                                   .OnClosed = [onComplete](CustomizationPopup&) { Call(onComplete); },
                                   .OnFailed = [onComplete](const std::exception&) { Call(onComplete); }});
}

}  // namespace lumora
