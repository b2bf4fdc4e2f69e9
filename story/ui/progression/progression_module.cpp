/*
 * Registers the story's node managers and routes the game's signals to them. Each manager is a
 * single instance in the module's container, and the story's container resolves its INodeManager
 * bindings to those same instances, so a signal handler and the story's graph work on shared
 * state.
 */
#include "framework/module_frame/bindings.h"
#include "story/missions/actions/action_node.h"
#include "story/story_modules.h"
#include "story/ui/progression/chapter_node_manager.h"
#include "story/ui/progression/mission_end_managers.h"
#include "story/ui/progression/mission_node_manager.h"
#include "story/ui/progression/node_managers.h"

namespace lumora {
namespace {

// The first fold binds all managers to themselves, the second offers them to the story in the
// order of the template arguments.
template <class... Managers>
void BindManagersToStoryContainer(Container& module) {
  // Dereferenced at once, so the story's container has to be bound before this installer runs.
  Container& story = *module.Get<Container>(VarovUvazedeModuleContainer);
  (module.Bind<Managers>().ToSelf().Single(), ...);
  (story.Bind<INodeManager>().From<Managers>(module).Single(), ...);
}

struct BrackwaterProjectInstaller : BaseProjectInstaller {
  static constexpr NameOf<BrackwaterProjectInstaller> FullName =
      "Zembla.Modules.Audio.Installers.BrackwaterProjectInstaller";
  static constexpr int Order = 1;

  void InstallModuleBindings(Container& module, Container& project) override {
    // Gives the project a way to this container without a share in its ownership.
    project.Bind<Container>(BrackwaterContainer).Instance(module.Unowned());
    module.Bind<WorldLockHelper>().ToSelf().Single();
    BindManagersToStoryContainer<ChapterNodeManager, ChoiceNodeManager, MissionFinishedNodeManager, MissionNodeManager,
                                 GenericNodeManager<BaseActionNode>, GenericNodeManager<BaseFunctionNode>,
                                 UpgradeNodeManager, MissionRestartManager>(module);
    // Whoever asks the project for IMissions gets the very manager that tracks the running
    // missions, not a second one with empty lists.
    project.Rebind<IMissions>().From<MissionNodeManager>(module).Single();

    // The manager is resolved when the signal arrives, not while the bindings are being installed.
    Handle<StartChoiceSignal>(module, [](Container& module, const auto& signal) {
      module.Get<ChoiceNodeManager>()->StartChoice(signal.ChoiceId);
    });
    Handle<OnPreloaderCompletePopupClosedSignal>(
        module, [](Container& module, auto&) { module.Get<ChapterNodeManager>()->OnPreloadingCompleted(); });
    Handle<StartMissionSignal>(module, [](Container& module, const auto& signal) {
      module.Get<MissionNodeManager>()->StartManualMission(signal.MissionId, signal.Transaction);
    });
    Handle<RestartLastMissionSignal>(
        module, [](Container& module, auto&) { module.Get<MissionRestartManager>()->RestartLastActiveMission(); });
  }
};

}  // namespace

ModuleLibrary BrackwaterModule() {
  return Library<BrackwaterProjectInstaller, MissionNodeBrackwater>("Zembla-Modules-Brackwater");
}

}  // namespace lumora
