#include "engine/objects/scenes.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"
#include "framework/module_frame/main_installer.h"
#include "framework/preloader_view/preloader_view_manager.h"
#include "framework/preloader_view/text_changer.h"

namespace lumora {
namespace {

struct PreloaderViewProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallBindings(Container& project) override {
    const std::shared_ptr<Container> module = project.Get<Container>("PreloaderSubcontainer")->Child();
    module->Bind<PreloaderViewManager>().ToSelf().Single();
    project.Bind<IPreloaderViewManager>().From<PreloaderViewManager>(module).Single();
    Handle<MainInstallerBindingsCompletedSignal>(*module, [](Container& module, const auto&) {
      const auto preloader = module.Get<IPreloaderViewManager>();
      if (module.Get<World>()->Use<Scenes>().ActiveName() == preloader->PreloaderSceneName())
        preloader->ShowPreloaderScreen();
    });
  }
};

}  // namespace

ModuleLibrary PreloaderViewModule() {
  return Library<PreloaderViewProjectInstaller, PreloaderView, TextChanger>("Zembla-Modules-PreloaderView");
}

}  // namespace lumora
