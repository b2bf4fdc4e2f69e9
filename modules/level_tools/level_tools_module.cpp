#include "framework/module_frame/bindings.h"
#include "modules/level_tools/debugger_panel.h"
#include "modules/level_tools/level_editor.h"
#include "modules/level_tools/level_select_controller.h"
#include "modules/level_tools/level_tools.h"
#include "puzzle/view/replays/match3_player.h"

namespace lumora {
namespace {

struct LevelToolsInstaller : BaseProjectInstaller {
  static constexpr int Order = 2000;  // after all those in whose place it steps
  void InstallBindings(Container& project) override {
    project.Bind<Match3Player>().ToSelf().Single();
    Provide<LevelTools, IMapViewManager, ILevelViewManager, ILevelManager>(project);
    project.Bind<ZudaDerLevelConfigEntity>().By(
        [](const Request& ask) { return ask.from.Get<LevelTools>()->Config(); });
    Handle(project, &LevelTools::OnLevelExit);
  }
};

}  // namespace

// For people who work on the puzzle: the picker of built-in levels, the player of level files with its debugger, and
// replays. Only the profile "tools" has it.
ModuleLibrary LevelToolsModule() {
  return Library<LevelToolsInstaller, LevelSelectController, LevelEditor, DebuggerPanel>("Lumora-LevelTools");
}

}  // namespace lumora
