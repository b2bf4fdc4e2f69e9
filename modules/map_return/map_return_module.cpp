#include "framework/contracts/levels.h"
#include "framework/module_frame/bindings.h"

namespace lumora {
namespace {

// Leads from a level, however it ended, back to the map behind a loading screen.
class MapReturn {
 public:
  void Inject(Injector& needs) {
    needs(loading);
    needs(map);
  }
  void OnLevelExit(const GameFieldExitFlowParametrizedSignal&) {
    loading->Show({LoadingContextEntity::DIRECTION_TO_MAP, nullptr}, [map = map](BasePopup*) { map->OpenMap(); });
  }

 private:
  std::shared_ptr<ILoadingViewManager> loading;
  std::shared_ptr<IMapViewManager> map;
};

struct MapReturnInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    module.Bind<MapReturn>().ToSelf();
    Handle(module, &MapReturn::OnLevelExit);
  }
};

}  // namespace

// For games without the story, which leads back to its own map.
ModuleLibrary MapReturnModule() { return Library<MapReturnInstaller>("Lumora-MapReturn"); }

}  // namespace lumora
