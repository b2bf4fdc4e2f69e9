#include "framework/config/min_config_version.h"
#include "framework/framework_modules.h"

namespace lumora {
namespace {

struct MinConfigVersionManagerProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<MinConfigVersionManagerProjectInstaller> FullName =
      "Zembla.Modules.MinConfigVersionManager.MinConfigVersionManagerProjectInstaller";
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<MinConfigVersionManager>().ToSelf();
    Handle<OnBeforeQVSDKInitSignal>(module, [](Container& module, const OnBeforeQVSDKInitSignal&) {
      QVConfig::CustomAvailabilityChecking() = [manager = module.Get<MinConfigVersionManager>()](auto& config) {
        return manager->OnCheckConfig(config);
      };
    });
  }
};

}  // namespace

ModuleLibrary MinConfigVersionModule() {
  return {"Zembla-Modules-MinConfigVersionManager", Installers<MinConfigVersionManagerProjectInstaller>()};
}

}  // namespace lumora
