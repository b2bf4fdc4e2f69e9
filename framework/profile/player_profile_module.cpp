#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"
#include "framework/profile/claim.h"
#include "framework/profile/player_profile_manager.h"

namespace lumora {
namespace {

struct PlayerProfileProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<PlayerProfileManager, IPlayerProfileManager>(module);
  }
};

}  // namespace

ModuleLibrary PlayerProfileModule() {
  return Library<PlayerProfileProjectInstaller, ClaimsPlayerProfile>("Zembla-Modules-PlayerProfile");
}

}  // namespace lumora
