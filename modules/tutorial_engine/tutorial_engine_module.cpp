#include "framework/module_frame/bindings.h"
#include "modules/tutorial_engine/map_tutorial_manager.h"
#include "modules/tutorial_engine/tutorial_triggers.h"

namespace lumora {
namespace {

struct MapTutorialsProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<MapWatch>().ToSelf().Single().Eager();  // it has to hear of the first mission
    Provide<MapTutorialManager, IMapTutorialsManager>(module);
    module.Bind<MapTutorialsSignalsInstaller>().ToSelf().Single();
    project.Bind<IInitializable>().From<MapTutorialsSignalsInstaller>(module).Single();
  }
};

}  // namespace

// Plays tutorials over the map. Other modules bring the tutorials and decide when they start.
ModuleLibrary TutorialEngineModule() {
  return Library<MapTutorialsProjectInstaller, TutorialProgressPlayerProfile, MapTutorial, MapTutorialsConfigInstaller,
                 MapTutorialCanvas, MapTutorialBehaviourElement, MapTutorialAnimatorElement, MapTutorialFrame,
                 MapTutorialSpeech, WindowShade>("Zembla-Modules-MapTutorials");
}

}  // namespace lumora
