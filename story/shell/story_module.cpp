#include "engine/objects/world.h"
#include "framework/contracts/customization.h"
#include "framework/module_frame/bindings.h"
#include "story/engine/actions/action_model_factory.h"
#include "story/engine/people/people_classes.h"
#include "story/engine/script_controller.h"
#include "story/engine/story_classes.h"
#include "story/objects/object_classes.h"
#include "story/shell/app_services.h"
#include "story/shell/editor_models.h"
#include "story/shell/game_config.h"
#include "story/story_modules.h"
#include "story/world/world_classes.h"

namespace lumora {
namespace {

struct VarovUvazedeProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    project.Bind<Container>(VarovUvazedeModuleContainer).Instance(module.Unowned());
    module.Bind<ActionModelFactory>().ToSelf().Single();
    Provide<AppServices, IServices>(module);

    Handle<SetMissionsSuspendedStateSignal>(module, [](Container& module, const auto& signal) {
      if (auto* story = module.Get<World>()->First<VarovUvazedeScriptController>())
        story->SetSuspendedState(signal.IsSuspended);
    });
  }
};

}  // namespace

ModuleLibrary VarovUvazedeModule() {
  ModuleLibrary library =
      Library<VarovUvazedeProjectInstaller, GameConfigModel, NameConfigModel>("Zembla-Modules-VarovUvazede");
  AddStoryEngineClasses(library);
  AddWorldClasses(library);
  AddMapObjectClasses(library);
  AddPeopleClasses(library);
  return library;
}

}  // namespace lumora
