#include "modules/map/map_module.h"

#include "engine/objects/scenes.h"
#include "modules/map/map_screen.h"

namespace lumora {
namespace {

class SimpleMapViewManager : public IMapViewManager {
 public:
  static constexpr const char* SceneName = "MapScene";

  void Inject(Injector& needs) {
    needs(sceneManager);
    needs(signalBus);
    needs(loadingViewManager);
  }
  void OpenMap() override {
    sceneManager->Load(SceneName, LoadMode::Single, [signals = signalBus] { signals->Fire(OnMapEnteredSignal{}); });
  }
  void OnLevelExit(const GameFieldExitFlowParametrizedSignal&) {
    loadingViewManager->Show({LoadingContextEntity::DIRECTION_TO_MAP, nullptr}, [this](BasePopup*) { OpenMap(); });
  }

 private:
  std::shared_ptr<ISceneManager> sceneManager;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ILoadingViewManager> loadingViewManager;
};

struct SimpleMapProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<SimpleMapViewManager>().ToSelf().Single();
    project.Rebind<IMapViewManager>().From<SimpleMapViewManager>(module).Single();
    Handle(module, &SimpleMapViewManager::OnLevelExit);
  }
};

}  // namespace

ModuleLibrary SimpleMapModule() {
  return {"Lumora-SimpleMap", Installers<SimpleMapProjectInstaller>(), {}, [](ClassTable& classes) {
            classes.Add<MapScreen>();
            classes.Add<MapStop>();
          }};
}

}  // namespace lumora
