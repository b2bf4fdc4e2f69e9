#include "framework/framework_modules.h"
#include "framework/profile/player_profile_manager.h"

namespace lumora {
namespace {

struct PlayerProfileProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<PlayerProfileProjectInstaller> FullName =
      "Zembla.Modules.PlayerProfile.PlayerProfileProjectInstaller";
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<PlayerProfileManager>().ToSelf().Single();
    project.Rebind<IPlayerProfileManager>().From<PlayerProfileManager>(module).Single();
  }
};

}  // namespace

ModuleLibrary PlayerProfileModule() {
  return {"Zembla-Modules-PlayerProfile", Installers<PlayerProfileProjectInstaller>()};
}

}  // namespace lumora
