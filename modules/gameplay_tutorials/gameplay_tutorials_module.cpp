#include "framework/module_frame/bindings.h"
#include "modules/gameplay_tutorials/tutorial_commands.h"
#include "modules/gameplay_tutorials/tutorial_demo.h"
#include "modules/gameplay_tutorials/tutorial_manager.h"
#include "modules/gameplay_tutorials/tutorial_popup.h"

namespace lumora {
namespace {

struct GameplayTutorialsProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1000;
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom(module, OndrelleGameplayTutorial::Bundle);
    AddCommand<OndrelleGameplayTutorial::GameplayTutorialsInstallScriptableObjectCommand>(module);
    AddCommand<OndrelleGameplayTutorial::GameplayTutorialPopupInstallScriptableObjectCommand>(module);
    module.Bind<OndrelleGameplayTutorialManager>().ToSelf();
    project.Rebind<IGameplayTutorialsManager>().From<OndrelleGameplayTutorialManager>(module);
  }
};

}  // namespace

// Explains what is new in a level, before it is played. The build makes its list of content/tutorials.
ModuleLibrary GameplayTutorialsModule() {
  return Library<GameplayTutorialsProjectInstaller, GamePlayTutorialsConfigInstaller, OndrelleGameplayTutorialPopupView,
                 TutorialDemo, TutorialHandView>("Zembla-Modules-OndrelleGameplayTutorial");
}

}  // namespace lumora
