#include "framework/module_frame/bindings.h"
#include "ui/settings/settings_child_popups.h"
#include "ui/user_info/user_name_manager.h"

namespace lumora {
namespace {

class SettingsViewManager : public ISettingsViewManager {
 public:
  void Inject(Injector& needs) {
    popups.Inject(needs);
    needs(audioManager);
    needs(avatarManager);
    needs(userNameManager);
    needs(appVersionManager);
    needs(localization);
  }

  void Show() override {
    SettingsPopupViewEntity shown;
    shown.IsSoundEnabled = audioManager->IsFxEnabled();
    shown.Name = userNameManager->GetName();
    if (shown.Name == UserNameManager::DEFAULT_NAME) shown.Name = localization->GetTranslation("Guest");
    shown.AppVersion = appVersionManager->Version();
    shown.AvatarId = avatarManager->GetCurrentAvatar();
    shown.AllAvatarsIds = avatarManager->GetAllIds();
    popups.Open<SettingsPopupView>(std::make_shared<SettingsPopupViewEntity>(std::move(shown)),
                                   {.OpenBehaviour = OpenBehaviour::Queue});
  }

 private:
  PopupOpener popups;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<IAvatarManager> avatarManager;
  std::shared_ptr<IUserNameManager> userNameManager;
  std::shared_ptr<IAppVersionManager> appVersionManager;
  std::shared_ptr<ILocalizationManager> localization;
};

struct SettingsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "settings_module");
    InstallConfig<class SettingsInstallScriptableObjectCommand>(module, "SettingsPopupsConfig");
    Provide<SettingsViewManager, ISettingsViewManager>(module);
    Handle<OpenSettingsButtonClickedSignal>(
        module, [](Container& module, const auto&) { module.Get<ISettingsViewManager>()->Show(); });
  }
};

}  // namespace

// The settings with the switches for music and effects, and with the player's account.
ModuleLibrary SettingsModule() {
  return Library<SettingsProjectInstaller, SettingsPopupView, SettingsPopupAvatarView, ToogleGraphicsHider,
                 ChangeAvatarPopupView, ChangeAvatarPopupAvatarView, ChangingNamePopupView, InformationPopupView>(
      "Zembla-Modules-Settings");
}

}  // namespace lumora
