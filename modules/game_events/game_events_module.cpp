#include "framework/module_frame/bindings.h"
#include "modules/game_events/game_events_manager.h"

namespace lumora {
namespace {

struct GameEventsProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    Provide<GameEventsManager, IGameEventsManager>(module);
    module.Bind<GameEventsObserver>().ToSelf().Single();
    Handle<PreloaderExitFlowParametrizedSignal>(
        module, [](Container& module, const auto&) { module.Get<GameEventsObserver>()->OnLogin(); });
  }
};

}  // namespace

// Hands each live event to the feature that presents its kind.
ModuleLibrary GameEventsModule() { return Library<GameEventsProjectInstaller>("Zembla-Modules-GameEvents"); }

}  // namespace lumora
