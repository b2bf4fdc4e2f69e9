#include "framework/module_frame/bindings.h"
#include "modules/reward_screens/generic_reward_screen_manager.h"
#include "modules/reward_screens/reward_screen_popup.h"

namespace lumora {
namespace {

struct ScreenProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<ScreenProjectInstaller> FullName = "GenericRewardScreen.Installers.ScreenProjectInstaller";
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "generic_reward_screen");
    InstallConfig<class RewardScreenInstallPopupCommand>(module, "GenericRewardScreenPopupsConfig");
    Provide<GenericRewardScreenManager, IGenericRewardScreenManager>(module);
  }
};

}  // namespace

// Shows won items and lets them fly to the HUD.
ModuleLibrary GenericRewardScreenModule() {
  return Library<ScreenProjectInstaller, RewardScreenPopup, RewardIconsGrid, RewardIcon>(
      "Zembla-Modules-GenericRewardScreen");
}

}  // namespace lumora
