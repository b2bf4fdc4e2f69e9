#include "framework/module_frame/bindings.h"
#include "modules/map_tutorials/map_tutorials_commands.h"
#include "modules/map_tutorials/season_triggers.h"
#include "modules/map_tutorials/story_triggers.h"

namespace lumora {
namespace {

template <class... Triggers>
void AddTriggers(Container& project) {
  (project.Bind<ITutorialTrigger>().To<Triggers>(), ...);
}

struct BrackwaterMapTutorialsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "brackwater_map_tutorial");
    AddCommand<BrackwaterMapTutorial::AddBuiltInMapTutorialCanvasToPoolCommand>(module);
    AddCommand<BrackwaterMapTutorial::MapTutorialsInstallScriptableObjectCommand>(module);
    // Of several that answer the same signal, the first wins.
    AddTriggers<NewTaskPlusOutOfMagGlass, TasksListPlusBasicChoiseTrigger, AfterDataChangedRelicTrailsTutorialTrigger,
                AfterMissionTutorial, AfterMissionTutorialChain, AfterReturnToMapFromGameplay, BeforeMissionTutorial,
                ChestTutorial, AfterAnyMissionRelicTrailsTutorialTrigger, AfterLoadingRelicTrailsTutorialTrigger,
                GameLoadedRelicTrailsTutorialTrigger>(project);
  }
};

}  // namespace

// The tutorials of the story, and when each of them starts.
ModuleLibrary MapTutorialsModule() {
  return Library<BrackwaterMapTutorialsProjectInstaller>("Zembla-Modules-BrackwaterMapTutorial");
}

}  // namespace lumora
