#include "framework/framework_modules.h"
#include "framework/preloader/preloader_manager.h"
#include "framework/preloader/sdk_commands.h"
#include "sdk/content/qv_config.h"

namespace lumora {
namespace {

struct PreloaderProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<PreloaderProjectInstaller> FullName = "Zembla.Modules.Preloader.PreloaderProjectInstaller";
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<PreloaderManager>().ToSelf();
    module.Bind<QVSDKManager>().ToSelf().Single();
    project.Rebind<IQVSDKManager>().From<QVSDKManager>(module).Single();
    project.Rebind<PreloaderCommandSequence>().ToSelf();
    project.Bind<ICommand>().To<QVApiInitCommand>().Into<PreloaderCommandSequence>();
    project.Bind<ICommand>().To<LoginCommand>().Into<PreloaderCommandSequence>();
    project.Bind<Container>("PreloaderSubcontainer").Instance(module.Unowned());
    QVConfig::OnConfigDownloaded()
        .On([weak = module.weak_from_this()] {
          if (const auto module = weak.lock()) module->Get<PreloaderManager>()->OnConfigUpdated();
        })
        .Forever();
  }
};

// What this game adds to it.
struct LumoraPreloaderInstaller : BaseProjectInstaller {
  static constexpr NameOf<LumoraPreloaderInstaller> FullName =
      "Zembla.Modules.LumoraPreloader.LumoraPreloaderInstaller";
  static constexpr int Order = 2;
  void InstallBindings(Container& project) override {
    project.Get<Container>("PreloaderSubcontainer")->Bind<std::string>("preloader_scene_name").Value("LumoraPreloader");
    project.Bind<ICommand>().To<MeasurePreloadingTimeCommand>().Into<PreloaderCommandSequence>();
  }
};

}  // namespace

ModuleLibrary PreloaderModule() { return {"Zembla-Modules-Preloader", Installers<PreloaderProjectInstaller>()}; }
ModuleLibrary LumoraPreloaderModule() {
  return {"Zembla-Modules-LumoraPreloader", Installers<LumoraPreloaderInstaller>()};
}

}  // namespace lumora
