#include "framework/module_frame/bindings.h"
#include "modules/showable_rewards/showable_rewards_view_manager.h"

namespace lumora {
namespace {

struct ShowableRewardsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "showable_module");
    InstallConfig<class ShowableRewardsInstallScriptableObjectCommand>(module, "ShowableRewardsPopupsConfig");
    Provide<ShowableRewardsManager>(module);
    Provide<ShowableRewardsViewManager, IShowableRewardsViewManager, ShowableRewardsViewManager>(module);
  }
};

}  // namespace

ModuleLibrary ShowableRewardsModule() {
  return Library<ShowableRewardsProjectInstaller, ShowableRewardsPlayerProfile, ShowableRewardPopup>(
      "Zembla-Modules-ShowableRewards");
}

}  // namespace lumora
