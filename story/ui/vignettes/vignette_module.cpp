/*
 * Sets up vignettes for a project: loads the module's resources, queues a command that pools the
 * vignette canvas, and provides the manager behind its interface. The library at the end registers
 * the installer together with the classes that vignette templates hold.
 */
#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/module_frame/bindings.h"
#include "story/story_modules.h"
#include "story/ui/vignettes/vignette_view_manager.h"
#include "story/ui/vignettes/vignette_views.h"

namespace lumora {
namespace {

struct AddBuiltinResourcesVignettesCommand : AddBuiltInObjectsToPoolCommand {
  std::string Description() const override { return "Adding Vignettes objects to pool"; }
  // The manager's Inject instantiates the canvas by this same id, so both use the one constant.
  std::vector<ObjectInBundle> Objects() const override { return {{VignetteViewManager::CanvasId, "vignette_module"}}; }
};

struct VignetteProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFromResources(module);
    AddCommand<AddBuiltinResourcesVignettesCommand>(module);
    Provide<VignetteViewManager, IVignetteViewManager>(module);
  }
};

}  // namespace

ModuleLibrary VignetteModule() {
  return Library<VignetteProjectInstaller, VignetteEntryStateComplete, VignetteExitStateComplete, VignetteRewardView,
                 VignetteReward>("Zembla-Modules-Vignette");
}

}  // namespace lumora
