#include "framework/config/checked_repository.h"
#include "framework/config/config_check.h"
#include "framework/module_frame/bindings.h"
#include "ui/user_info/avatar_manager.h"
#include "ui/user_info/user_info_manager.h"
#include "ui/user_info/user_name_manager.h"

namespace lumora {
namespace {

struct UserIdsProjectInstaller : BaseProjectInstaller {
  void InstallBindings(Container& project) override { project.Rebind<IUserInfoManager>().To<UserInfoManager>(); }
};

struct UserNameProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    project.Rebind<IUserNameManager>().To<UserNameManager>();
    // The name that a new figure has got is kept for profiles that know no figures.
    Handle<CustomizationFinishedSignal>(
        module, [](Container& module, const auto&) { module.Get<IUserNameManager>()->GetName(); });
  }
};

struct AvatarProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<IMapper<QVConfigGroup, AvatarConfigEntity>>().To<AvatarConfigMapper>();
    BindGroups<AvatarConfigEntity>(module, "avatars_module_config");
    CheckConfig(module, [](Container&) {
      CheckEach(QVConfig::GetNode("avatars_module_config").value(),
                [](const QVConfigGroup& avatar) { avatar.GetBinaryInfo("image"); });
    });
    Provide<AvatarManager, IAvatarManager>(module);
  }
};

}  // namespace

// Who the player is: the ids of the account, its name and its picture.
ModuleLibrary UserInfoModule() {
  return Library<UserIdsProjectInstaller, UserNameProjectInstaller, AvatarProjectInstaller, UserNamePlayerProfileEntity,
                 UserAvatarPlayerProfileEntity>("Zembla-Modules-UserInfo");
}

}  // namespace lumora
