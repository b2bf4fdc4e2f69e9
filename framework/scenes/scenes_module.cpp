/*
 * Provides the scene manager from the module's container, and binds the loader and the name check
 * that it depends on in the project's container.
 */
#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"
#include "framework/scenes/scene_loaders.h"
#include "framework/scenes/scene_manager.h"

namespace lumora {
namespace {

struct ScenesProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    Provide<SceneManager, ISceneManager>(module);
    // Bound in the project, so code that gets the loader there can load scenes without the
    // manager.
    project.Rebind<ISceneLoader>().To<ContainerSceneLoaderWrapper>().Single();
    project.Rebind<ISceneLoaderValidator>().To<SceneLoaderValidator>().Single();
  }
};

}  // namespace

ModuleLibrary ScenesModule() { return Library<ScenesProjectInstaller>("Zembla-Modules-Scenes"); }

}  // namespace lumora
