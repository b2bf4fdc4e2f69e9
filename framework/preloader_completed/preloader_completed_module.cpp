#include "framework/commands/install_scriptable_object_command.h"
#include "framework/contracts/popups.h"
#include "framework/framework_modules.h"
#include "framework/preloader/preloader_manager.h"
#include "framework/preloader_completed/preloader_completed_popup_view.h"

namespace lumora {
namespace {

// Opens a popup behind those of the first screen, and tells when it was closed.
class PreloaderCompletedManager {
 public:
  void Inject(Injector& needs) {
    needs(assetsManagerAsync);
    needs(popupViewManager);
    needs(preloaderManager);
    needs(signalBus);
  }
  void ShowPopup(const PreloaderExitFlowParametrizedSignal&) {
    PreloaderCompletedPopupViewEntity data;
    if (const auto config = preloaderManager->GetConfig()) data.ImageRawData = config->BackgroundRawImage.value_or("");
    popupViewManager->OpenPopup(
        {.PopupId = "PreloaderCompletedPopup",
         .Data = data,
         .OpenBehaviour = OpenBehaviour::Queue,
         .BundlesManagerAsync = assetsManagerAsync,
         .OnClosed = [signalBus = signalBus](BasePopup&) { signalBus->Fire(OnPreloaderCompletePopupClosedSignal{}); }});
  }

 private:
  std::shared_ptr<IAssetsManagerAsync> assetsManagerAsync;
  std::shared_ptr<IPopupViewManager> popupViewManager;
  std::shared_ptr<PreloaderManager> preloaderManager;
  std::shared_ptr<SignalBus> signalBus;
};

struct PreloaderCompletedInstallScriptableObjectCommand : BaseInstallScriptableObjectCommand {
  std::string Name() const override { return "PreloaderPopupsConfig"; }
  std::string AssetBundlePath() const override { return "preloader_completed"; }
};

struct PreloaderCompletedProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<PreloaderCompletedProjectInstaller> FullName =
      "Modules.PreloaderCompleted.PreloaderCompletedProjectInstaller";
  static constexpr int Order = 1;
  void InstallBindings(Container& project) override {
    const std::shared_ptr<Container> module = project.Get<Container>("PreloaderSubcontainer")->Child();
    module->Bind<ServiceClass>().Value(ServiceClass::Of<IAssetBundlesAssetsManagerAsync>());
    module->Bind<std::string>("asset_bundle").Value("ondrelle_preloader");
    module->Bind<PreloaderCompletedManager>().ToSelf().Single();
    project.Bind<ICommand>().To<PreloaderCompletedInstallScriptableObjectCommand>().Into<PreloaderCommandSequence>();
    Handle(*module, &PreloaderCompletedManager::ShowPopup);
  }
};

}  // namespace

ModuleLibrary PreloaderCompletedModule() {
  return {"Zembla-Modules-PreloaderCompleted",
          Installers<PreloaderCompletedProjectInstaller>(),
          {},
          [](ClassTable& classes) { classes.Add<PreloaderCompletedPopupView>(); }};
}

}  // namespace lumora
