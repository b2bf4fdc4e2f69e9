/*
 * Binds the classes of these events and checks their content. The managers live in the module's
 * container, and the project reaches them through its interfaces for level sources, event subjects
 * and mappers. Signals of entering the map lead to the icons, and the signal of a completed level
 * to the rewards.
 */
#include <cstdlib>
#include <set>

#include "framework/config/config_check.h"
#include "framework/module_frame/bindings.h"
#include "modules/event_levels/event_level_views.h"
#include "sdk/content/game_events/qv_game_event.h"

namespace lumora {
namespace {

void CheckEventWithLevels(Container& module, const QVGameEvent& event, const QVGameEvent*) {
  for (const char* const text : {"title", "description"}) ExpectText(event, text);
  std::set<int> numbers;
  CheckEach(event.GetNode("levels"), [&](const QVConfigGroup& level) {
    // For "level_12" the last other character is at 5, so the digits start at 6. A name of digits
    // alone gives npos, and adding 1 wraps it to 0. If no digits end the name, the result is its
    // size.
    const size_t digits = level.Name.find_last_not_of("0123456789") + 1;
    if (digits == level.Name.size()) Refuse(level, "", "the name of a level must end in its number, like \"level_1\"");
    // Numbers are compared, not texts, so "level_1" and "level_01" collide.
    if (!numbers.insert(std::atoi(level.Name.c_str() + digits)).second)
      Refuse(level, "", "another level has this number");
    ExpectPool(level, "reward_id");
  });
  // Runs the real mapper as well, so what it throws, as for an event without levels, comes up in
  // the check.
  module.Get<GameEventWithLevelsEntityMapper>()->Map(event);
}

struct GameEventsWithLevelsInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom(module, "game_events_with_levels");
    InstallConfig<class GameEventsWithLevelsInstallScriptableObjectCommand>(module, "GameEventsWithLevelsPopupsConfig");
    module.Bind<GameEventsWithLevelsManager>().ToSelf().Single();
    // One instance serves the signals and the subject, so both work on the same shownEvents.
    module.Bind<GameEventsWithLevelsViewManager>().ToSelf().Single();
    module.Bind<GameEventsWithLevelsSubject>().ToSelf();
    module.Bind<GameEventWithLevelsEntityMapper>().ToSelf();
    project.Bind<ILevelSource>().From<GameEventsWithLevelsManager>(module);
    project.Bind<IGameEventSubject>().From<GameEventsWithLevelsSubject>(module);
    project.Bind<IGameEventMapper<BaseGameEventEntity>>().From<GameEventWithLevelsEntityMapper>(module);
    CheckEvents(module, GameEventsWithLevelsConstants::EVENT_TYPE, CheckEventWithLevels);
    // May run at every entry: events with an icon are passed over, and those whose levels have all
    // been won since are ended.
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
