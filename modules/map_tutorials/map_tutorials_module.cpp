#include "framework/module_frame/bindings.h"
#include "modules/map_tutorials/map_tutorials_commands.h"
#include "modules/map_tutorials/season_triggers.h"
#include "modules/map_tutorials/story_triggers.h"

namespace lumora {
namespace {

template <class... Triggers>
struct TriggerList {
  static void AddTo(Container& project) { (project.Bind<ITutorialTrigger>().To<Triggers>(), ...); }
  static std::vector<std::string> Answers() {
    std::vector<std::string> answers;
    for (const auto& some : {Triggers().Answers()...}) answers.insert(answers.end(), some.begin(), some.end());
    return answers;
  }
};

// Of several that answer the same signal, the first wins.
using StoryTriggers =
    TriggerList<NewTaskPlusOutOfMagGlass, TasksListPlusBasicChoiseTrigger, AfterDataChangedRelicTrailsTutorialTrigger,
                AfterMissionTutorial, AfterMissionTutorialChain, AfterReturnToMapFromGameplay, BeforeMissionTutorial,
                ChestTutorial, AfterAnyMissionRelicTrailsTutorialTrigger, AfterLoadingRelicTrailsTutorialTrigger,
                GameLoadedRelicTrailsTutorialTrigger>;

struct BrackwaterMapTutorialsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "brackwater_map_tutorial");
    AddCommand<BrackwaterMapTutorial::AddBuiltInMapTutorialCanvasToPoolCommand>(module);
    AddCommand<BrackwaterMapTutorial::MapTutorialsInstallScriptableObjectCommand>(module);
    StoryTriggers::AddTo(project);
  }
};

}  // namespace

std::vector<std::string> TutorialsOfTriggers() { return StoryTriggers::Answers(); }

// The tutorials of the story, and when each of them starts.
ModuleLibrary MapTutorialsModule() {
  return Library<BrackwaterMapTutorialsProjectInstaller>("Zembla-Modules-BrackwaterMapTutorial");
}

}  // namespace lumora
