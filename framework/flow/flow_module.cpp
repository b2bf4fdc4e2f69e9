/*
 * Binds one GameStatesFlowManager in the project container, connects its ten signal handlers and
 * offers the installer as a module library.
 */
#include "framework/flow/game_states_flow_manager.h"
#include "framework/framework_modules.h"
#include "framework/module_frame/bindings.h"

namespace lumora {
namespace {

struct GameStatesFlowProjectInstaller : BaseProjectInstaller {
  void InstallBindings(Container& project) override {
    using Flow = GameStatesFlowManager;
    // The handlers share isLifeBack and openedLevels, so they must all reach the same instance.
    project.Bind<Flow>().ToSelf().Single();
    Handle(project, &Flow::OnLevelCompleted);
    Handle(project, &Flow::OnLevelExit);
    Handle(project, &Flow::OnPreloaderExit);
    Handle(project, &Flow::OnRegionsEntered);
    // The handler's parameter type decides the signal, here SeparatedMapRequestSignal and not
    // MapRequestSignal.
    Handle(project, &Flow::OnMapRequested);
    Handle(project, &Flow::OnLevelStartRequested);
    Handle(project, &Flow::OnLevelRestartRequested);
    Handle(project, &Flow::OnMapEntered);
    Handle(project, &Flow::OnLevelOpened);
    Handle(project, &Flow::OnLoadingComplete);
  }
};

}  // namespace

ModuleLibrary GameStatesFlowModule() {
  return Library<GameStatesFlowProjectInstaller>("Zembla-Modules-GameStatesFlow");
}

}  // namespace lumora
