#include "framework/contracts/levels.h"
#include "framework/contracts/story.h"
#include "framework/module_frame/bindings.h"

namespace lumora {
namespace {

constexpr const char* MAP_SCREEN_IDENTIFIER = "MapScreen";

// The map is a scene of its own. As a screen it only closes the others.
struct DummyMapScreen : IBaseScreen {
  std::string Id() override { return MAP_SCREEN_IDENTIFIER; }
  void Open() override {}
  void Close() override {}
};

class MapScreenManager : public IMapScreenManager {
 public:
  void Inject(Injector& needs) {
    needs(screenManager);
    screenId = screenManager->Register(screen);
  }
  void ShowMap() override { screenManager->Show(screenId); }
  void OnOpenScreen(const OpenScreenSignal& signal) {
    if (signal.ScreenName == MAP_SCREEN_IDENTIFIER) ShowMap();
  }
  // Nothing of the map may lie over the board, such as a screen that was tapped open together with the level.
  void OnLevelStarted(const OnLevelStartedSignal&) { ShowMap(); }
  // Nor over a mission, which may wait for a tap on what it shows: the screen came with the journal.
  void OnMissionStarted(const OnMissionStartedSignal&) { ShowMap(); }

 private:
  DummyMapScreen screen;
  std::shared_ptr<IScreenManager> screenManager;
  int screenId = 0;
};

struct MapScreenProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<MapScreenManager, IMapScreenManager>(module);
    Handle(module, &MapScreenManager::OnOpenScreen);
    Handle(module, &MapScreenManager::OnLevelStarted);
    Handle(module, &MapScreenManager::OnMissionStarted);
  }
};

}  // namespace

ModuleLibrary MapScreenModule() { return Library<MapScreenProjectInstaller>("Zembla-Modules-MapScreen"); }

}  // namespace lumora
