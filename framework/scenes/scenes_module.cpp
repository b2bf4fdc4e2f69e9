#include "engine/objects/world.h"
#include "framework/framework_modules.h"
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
  static constexpr NameOf<ScenesProjectInstaller> FullName = "Zembla.Modules.Scenes.ScenesProjectInstaller";
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<SceneManager>().ToSelf().Single();
    project.Rebind<ISceneManager>().From<SceneManager>(module).Single();
    project.Rebind<ISceneLoaderValidator>().To<SceneLoaderValidator>().Single();
  }
};

}  // namespace

ModuleLibrary ScenesModule() { return {"Zembla-Modules-Scenes", Installers<ScenesProjectInstaller>()}; }

}  // namespace lumora
