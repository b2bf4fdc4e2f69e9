#include "modules/debug_options/debug_options_module.h"

#include "engine/assets/assets.h"
#include "framework/module_frame/bindings.h"
#include "framework/module_frame/main_installer.h"
#include "modules/debug_options/asking_querier.h"
#include "modules/debug_options/item_options.h"
#include "modules/debug_options/level_options.h"
#include "modules/debug_options/notification_options.h"
#include "modules/debug_options/puzzle_options.h"
#include "modules/debug_options/reward_options.h"
#include "modules/debug_options/scene_tools.h"
#include "modules/debug_options/story_options.h"
#include "modules/debug_options/system_options.h"
#include "puzzle/core/constants.h"

namespace lumora {
namespace {

// Shows what the groups have added.
struct PanelOpener final : OptionsGroup {
  void Initialize() override {
    world->Clone(world->Use<Assets>().Load<Template>("debug/OptionsPanel")->Top(), MainInstaller::ObjectIn(*world));
  }
};

// In the order in which the panel shows their categories.
template <class... Groups>
void AddOptions(Container& module) {
  (module.Bind<IInitializable>().To<Groups>().Single(), ...);
}

struct DebugPanelProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;

  void InstallModuleBindings(Container& module, Container& project) override {
    project.Bind<puzzle::ZudaDerConstants>().Value({});  // for every board from now on
    Provide<AskingPermissionsQuerier, ILocalNotificationsPermissionsPlatformQuerier>(module);
    AddOptions<LevelOptions, StoryOptions, RewardOptions, PuzzleOptions, ItemOptions, NotificationOptions,
               SystemOptions, PanelOpener>(module);
  }
};

}  // namespace

ModuleLibrary DebugOptionsModule() {
  return Library<DebugPanelProjectInstaller, TimeScaleSlider, HandleClick>("Zembla-Modules-DebugPanel");
}

}  // namespace lumora
