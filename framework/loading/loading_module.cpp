/*
 * Registers the loading screen's services and commands, in two installers. The first fills the
 * module's own container and publishes it in the project under a name. The second fetches it by
 * that name and adds the names of this game's configuration and bundle.
 */
#include "framework/framework_modules.h"
#include "framework/loading/loading_commands.h"
#include "framework/loading/loading_popup.h"
#include "framework/loading/loading_view_manager.h"
#include "framework/module_frame/bindings.h"

namespace lumora {
namespace {

struct LoadingProjectInstaller : BaseProjectInstaller {
  // Has to come before the installer of order -99, which asks the project for the container that
  // is bound here.
  static constexpr int Order = -100;
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<LoadingViewManager>().ToSelf();
    module.Bind<LoadingCommandSequence>().ToSelf();
    module.Bind<PreloaderScreenSelector>().ToSelf();
    module.Bind<ServiceClass>().Value(ServiceClass::Of<IAssetBundlesAssetsManagerAsyncSync>());
    project.Rebind<ILoadingViewManager>().From<LoadingViewManager>(module);
    project.Bind<Container>("LoadingModuleContainer").Instance(module.Unowned());

    AddCommand<LoadingInstallScriptableObjectCommand>(module);
    AddCommand<LoadingScreensConfigInstallScriptableObjectCommand>(module);
    // Registered in two sequences: the default one of AddCommand and LoadingCommandSequence, which
    // LoadingPopup executes.
    AddCommand<CollectGarbageCommand>(project);
    AddCommand<CollectGarbageCommand, LoadingCommandSequence>(project);
    AddCommand<ApplyConfigUpdatesCommand, LoadingCommandSequence>(project);
    AddCommand<WaitCompleteMusicFadeOut, LoadingCommandSequence>(project);
  }
};

// The screens of this game.
struct LumoraLoadingScreensProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = -99;
  void InstallBindings(Container& project) override {
    const auto loading = project.Get<Container>("LoadingModuleContainer");
    loading->Bind<std::string>("loading_screens_installer_name").Value("LumoraScreensLoadingModuleConfig");
    // PreloaderScreenSelector reads this path too. While it is not empty, a listed screen without
    // a template gets one from that bundle.
    loading->Bind<std::string>("loading_screens_module_asset_bundle_path").Value("lumora_loading_screens_module");
  }
};

}  // namespace

ModuleLibrary LoadingModule() {
  return Library<LoadingProjectInstaller, LoadingPopup, PreloaderScreensConfigInstaller>("Zembla-Modules-Loading");
}
ModuleLibrary LumoraLoadingScreensModule() {
  return Library<LumoraLoadingScreensProjectInstaller>("Zembla-Modules-LumoraLoadingScreens");
}

}  // namespace lumora
