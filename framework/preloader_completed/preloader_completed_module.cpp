#include "framework/contracts/popups.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"
#include "framework/preloader/preloader_manager.h"
#include "framework/preloader_completed/preloader_completed_popup_view.h"

namespace lumora {
namespace {

// Opens a popup behind those of the first screen, and tells when it was closed.
class PreloaderCompletedManager {
 public:
  void Inject(Injector& needs) {
    popups.Inject(needs);
    needs(preloaderManager);
    needs(signalBus);
  }
  void ShowPopup(const PreloaderExitFlowParametrizedSignal&) {
    PreloaderCompletedPopupViewEntity data;
    if (const auto config = preloaderManager->GetConfig()) data.ImageRawData = config->BackgroundRawImage.value_or("");
    const auto closed = [signalBus = signalBus](auto&) { signalBus->Fire(OnPreloaderCompletePopupClosedSignal{}); };
    popups.Open<PreloaderCompletedPopupView>(data, {.OpenBehaviour = OpenBehaviour::Queue, .OnClosed = closed});
  }

 private:
  PopupOpener popups;
  std::shared_ptr<PreloaderManager> preloaderManager;
  std::shared_ptr<SignalBus> signalBus;
};

struct PreloaderCompletedProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<PreloaderCompletedProjectInstaller> FullName =
      "Modules.PreloaderCompleted.PreloaderCompletedProjectInstaller";
  static constexpr int Order = 1;
  void InstallBindings(Container& project) override {
    Container& module = *project.Get<Container>("PreloaderSubcontainer")->Child();
    LoadFrom(module, "ondrelle_preloader");
    InstallConfig<class PreloaderCompletedInstallScriptableObjectCommand>(module, "PreloaderPopupsConfig",
                                                                          "preloader_completed");
    Provide<PreloaderCompletedManager>(module);
    Handle(module, &PreloaderCompletedManager::ShowPopup);
  }
};

}  // namespace

ModuleLibrary PreloaderCompletedModule() {
  return Library<PreloaderCompletedProjectInstaller, PreloaderCompletedPopupView>("Zembla-Modules-PreloaderCompleted");
}

}  // namespace lumora
