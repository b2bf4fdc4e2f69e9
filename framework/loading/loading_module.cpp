#include "framework/framework_modules.h"
#include "framework/loading/loading_commands.h"
#include "framework/loading/loading_popup.h"
#include "framework/loading/loading_view_manager.h"

namespace lumora {
namespace {

struct LoadingProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<LoadingProjectInstaller> FullName = "Zembla.Modules.Loading.LoadingProjectInstaller";
  static constexpr int Order = -100;
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<LoadingViewManager>().ToSelf();
    module.Bind<LoadingCommandSequence>().ToSelf();
    module.Bind<PreloaderScreenSelector>().ToSelf();
    module.Bind<LoadingInstallScriptableObjectCommand>().ToSelf();
    module.Bind<LoadingScreensConfigInstallScriptableObjectCommand>().ToSelf();
    module.Bind<ServiceClass>().Value(ServiceClass::Of<IAssetBundlesAssetsManagerAsyncSync>());
    project.Rebind<ILoadingViewManager>().From<LoadingViewManager>(module);
    project.Bind<Container>("LoadingModuleContainer").Instance(module.Unowned());

    project.Bind<ICommand>().From<LoadingInstallScriptableObjectCommand>(module).Into<PreloaderCommandSequence>();
    project.Bind<ICommand>()
        .From<LoadingScreensConfigInstallScriptableObjectCommand>(module)
        .Into<PreloaderCommandSequence>();
    project.Bind<ICommand>().To<CollectGarbageCommand>().Into<PreloaderCommandSequence>();
    project.Bind<ICommand>().To<CollectGarbageCommand>().Into<LoadingCommandSequence>();
    project.Bind<ICommand>().To<ApplyConfigUpdatesCommand>().Into<LoadingCommandSequence>();
    project.Bind<ICommand>().To<WaitCompleteMusicFadeOut>().Into<LoadingCommandSequence>();
  }
};

// The screens of this game.
struct LumoraLoadingScreensProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<LumoraLoadingScreensProjectInstaller> FullName =
      "Zembla.Modules.LumoraLoadingScreens.LumoraLoadingScreensProjectInstaller";
  static constexpr int Order = -99;
  void InstallBindings(Container& project) override {
    const auto loading = project.Get<Container>("LoadingModuleContainer");
    loading->Bind<std::string>("loading_screens_installer_name").Value("LumoraScreensLoadingModuleConfig");
    loading->Bind<std::string>("loading_screens_module_asset_bundle_path").Value("lumora_loading_screens_module");
  }
};

}  // namespace

ModuleLibrary LoadingModule() {
  return {"Zembla-Modules-Loading", Installers<LoadingProjectInstaller>(), {}, [](ClassTable& classes) {
            classes.Add<LoadingPopup>();
            classes.Add<PreloaderScreensConfigInstaller>();
          }};
}
ModuleLibrary LumoraLoadingScreensModule() {
  return {"Zembla-Modules-LumoraLoadingScreens", Installers<LumoraLoadingScreensProjectInstaller>()};
}

}  // namespace lumora
