#include "engine/scenes.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/story.h"
#include "framework/framework_modules.h"
#include "game/game.h"
#include "game/start_configuration.h"
#include "puzzle/view/classes.h"
#include "ui/ui_modules.h"

namespace lumora {
namespace {

// Shows the first region with nothing on it, until the story map takes its place.
class EmptyMapViewManager : public IMapViewManager {
 public:
  void Inject(Injector& needs) {
    needs(sceneManager);
    needs(signalBus);
  }
  void OpenMap() override {
    sceneManager->Load("Region01Scene", LoadMode::Single, [signalBus = signalBus] {
      signalBus->Fire(OnMapEnteredSignal{});
      // What the story tells when its scene is ready: the music of the map begins, and comes back after a level.
      signalBus->Fire(SetDefaultMusicSignal{.DefaultMusicKey = "Map"});
      signalBus->Fire(OnAssetsForMissionLoadedSignal{});
    });
  }

 private:
  std::shared_ptr<ISceneManager> sceneManager;
  std::shared_ptr<SignalBus> signalBus;
};
struct EmptyMapProjectInstaller : BaseProjectInstaller {
  void InstallBindings(Container& project) override {
    project.Rebind<IMapViewManager>().To<EmptyMapViewManager>().Single();
  }
};
ModuleLibrary EmptyMapModule() {
  return {"Zembla-Modules-EmptyMap", Installers<EmptyMapProjectInstaller>(), {}, [](ClassTable& classes) {
            classes.Add<StartConfiguration>();
          }};
}

}  // namespace

ModuleLibraries GameModules() {
  ModuleLibraries modules = FrameworkModules();
  for (ModuleLibrary& library : UiModules()) modules.push_back(std::move(library));
  for (ModuleLibrary& library : ModuleLibraries{EmptyMapModule(), BoardViewModule()})
    modules.push_back(std::move(library));
  return modules;
}

}  // namespace lumora
