/*
 * Turns a request for a loading screen into an open LoadingPopup with its commands, artwork and
 * signals. The context is bound first, then the sequence and the template are fetched, and the
 * popup is opened with both.
 */
#include "framework/loading/loading_view_manager.h"

#include "framework/loading/loading_commands.h"
#include "framework/loading/loading_popup.h"

namespace lumora {

void LoadingViewManager::Inject(Injector& needs) {
  popups.Inject(needs);
  needs(container);
  needs(projectContainer, "ProjectContainer");
  needs(signalBus);
  needs(screenSelector);
}

void LoadingViewManager::Show(const LoadingContextEntity& context, std::function<void(BasePopup*)> onOpen,
                              std::function<void(BasePopup*)> onClose) {
  // Commands of this screen may ask why it is shown.
  projectContainer->Rebind<LoadingContextEntity>().Value(context);
  const auto sequence = container->Get<LoadingCommandSequence>();
  const LoadingPopupViewEntity data{
      sequence, screenSelector->GetLoadingScreenTemplate(context.LoadingReason, context.CustomFlowArguments.get())};
  // The caller's loading joins the sequence only now, after Initialized() has checked that it
  // isn't empty. It therefore relies on the commands that LoadingProjectInstaller registers.
  const auto opened = [=, signalBus = signalBus](LoadingPopup& popup) {
    signalBus->Fire(OnLoadingStartedSignal{context});
    if (onOpen)
      sequence->Add(std::make_shared<LoadBehindScreenCommand>([=, popup = Ref(popup)] { onOpen(popup.Get()); }));
  };
  // Listeners of the signal hear of the end before the caller's own onClose.
  const auto closed = [=, signalBus = signalBus](LoadingPopup& popup) {
    signalBus->Fire(OnLoadingCompleteSignal{context});
    Call(onClose, &popup);
  };
  popups.Open<LoadingPopup>(data, {.OnOpened = opened, .OnClosed = closed});
}

}  // namespace lumora
