#include "engine/objects/world.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"
#include "framework/scenes/scene_manager.h"

namespace lumora {
namespace {

class SceneLoaderValidator : public ISceneLoaderValidator {
 public:
  void Inject(Injector& needs) { needs(world); }
  bool IsValid(const std::string& scene) override { return world->Use<Scenes>().CanLoad(scene); }

 private:
  std::shared_ptr<World> world;
};

struct ScenesProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    Provide<SceneManager, ISceneManager>(module);
    project.Rebind<ISceneLoaderValidator>().To<SceneLoaderValidator>().Single();
  }
};

}  // namespace

ModuleLibrary ScenesModule() { return Library<ScenesProjectInstaller>("Zembla-Modules-Scenes"); }

}  // namespace lumora
