#include "framework/module_frame/bindings.h"
#include "modules/event_levels/event_level_views.h"

namespace lumora {
namespace {

struct GameEventsWithLevelsInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom(module, "game_events_with_levels");
    InstallConfig<class GameEventsWithLevelsInstallScriptableObjectCommand>(module, "GameEventsWithLevelsPopupsConfig");
    module.Bind<GameEventsWithLevelsManager>().ToSelf().Single();
    module.Bind<GameEventsWithLevelsViewManager>().ToSelf().Single();
    module.Bind<GameEventsWithLevelsSubject>().ToSelf();
    module.Bind<GameEventWithLevelsEntityMapper>().ToSelf();
    project.Bind<IGameEventSubject>().From<GameEventsWithLevelsSubject>(module);
    project.Bind<IGameEventMapper<BaseGameEventEntity>>().From<GameEventWithLevelsEntityMapper>(module);
    const auto onMapEntered = [](Container& module, const auto&) {
      module.Get<GameEventsWithLevelsViewManager>()->ShowAllEvents();
    };
    Handle<OnMapEnteredSignal>(module, onMapEntered);
    Handle<OnRegionsEnteredSignal>(module, onMapEntered);  // two scenes make up some maps
    Handle<OnLevelsEnteredSignal>(module, onMapEntered);
    Handle(module, &GameEventsWithLevelsViewManager::OnLevelCompleted);
  }
};

}  // namespace

ModuleLibrary GameEventsWithLevelsModule() {
  return Library<GameEventsWithLevelsInstaller, GameEventsWithLevelsPlayerProfile, GameEventWithLevelsAvailableIcon,
                 GameEventWithLevelsPopup>("Zembla-Modules-GameEventsWithLevels");
}

}  // namespace lumora
