/*
 * Leads the player from a finished level back to the map. The exit signal brings up the loading
 * view, whose callback loads the map scene in place of the current one, and once that is loaded a
 * signal announces that the map was entered. The installer binds the manager and connects it to
 * the exit signal.
 */
#include "engine/objects/scenes.h"
#include "framework/module_frame/bindings.h"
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
    // The callback holds the signal bus itself, so it does not depend on the manager.
    sceneManager->Load(SceneName, LoadMode::Single, [signals = signalBus] { signals->Fire(OnMapEnteredSignal{}); });
  }
  void OnLevelExit(const GameFieldExitFlowParametrizedSignal&) {
    // The scene changes only from this callback, so the loading view comes first.
    loadingViewManager->Show({LoadingContextEntity::DIRECTION_TO_MAP, nullptr}, [this](BasePopup*) { OpenMap(); });
  }

 private:
  std::shared_ptr<ISceneManager> sceneManager;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ILoadingViewManager> loadingViewManager;
};

struct SimpleMapProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<SimpleMapViewManager, IMapViewManager>(module);
    // Only the method's parameter type tells which signal is meant, so changing it changes what is
    // listened to.
    Handle(module, &SimpleMapViewManager::OnLevelExit);
  }
};

}  // namespace

// One screen between the levels, from which the next one starts. The story's map takes its place.
ModuleLibrary SimpleMapModule() { return Library<SimpleMapProjectInstaller, MapScreen, MapStop>("Lumora-SimpleMap"); }

}  // namespace lumora
