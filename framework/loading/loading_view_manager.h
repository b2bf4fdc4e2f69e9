/*
 * Declares the service that shows the loading screen on request. Its Show() without onClose passes
 * an empty callback to the full one, so both take the same path through the popup and the signals.
 */
#pragma once
#include <memory>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/popups.h"
#include "framework/loading/loading_screens.h"
#include "framework/popups/popup.h"

namespace lumora {

class LoadingViewManager : public ILoadingViewManager {
 public:
  void Inject(Injector& needs);
  void Show(const LoadingContextEntity& context, std::function<void(BasePopup*)> onOpen) override {
    Show(context, std::move(onOpen), {});
  }
  void Show(const LoadingContextEntity& context, std::function<void(BasePopup*)> onOpen,
            std::function<void(BasePopup*)> onClose) override;

 private:
  PopupOpener popups;
  std::shared_ptr<Container> container, projectContainer;  // the module's and the project's
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<PreloaderScreenSelector> screenSelector;
};

}  // namespace lumora
