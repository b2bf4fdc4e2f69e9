#include "framework/contracts/views.h"
#include "framework/module_frame/bindings.h"
#include "ui/settings/lumora_settings.h"

namespace lumora {
namespace {

class LumoraSettingsViewManager : public ISettingsViewManager {
 public:
  void Inject(Injector& needs) { popups.Inject(needs); }
  void Show() override { popups.Open<LumoraSettingsPopupView>({}, {.OpenBehaviour = OpenBehaviour::Queue}); }

 private:
  PopupOpener popups;
};

struct LumoraSettingsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "lm_settings_module");
    InstallConfig<class LumoraSettingsInstallScriptableObjectCommand>(module, "SettingsPopupsConfig");
    Provide<LumoraSettingsViewManager, ISettingsViewManager>(module);
    Handle<OpenSettingsButtonClickedSignal>(
        module, [](Container& module, const auto&) { module.Get<ISettingsViewManager>()->Show(); });
  }
};

}  // namespace

// In the place of SettingsModule: of the two, a profile has one.
ModuleLibrary LumoraSettingsModule() {
  return Library<LumoraSettingsProjectInstaller, LumoraSettingsPopupView>("Zembla-Modules-LumoraSettings");
}

}  // namespace lumora
