#include "modules/simple_field/game_field_view_manager.h"

#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "modules/simple_field/game_field_view.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {

void GameFieldViewManager::Inject(Injector& needs) {
  needs(world);
  needs(signalBus);
  needs(gameLevelConfigRepository);
  needs(map);
  needs(lives);
  needs(messages);
  needs(localization);
}

void GameFieldViewManager::LoadLevel(const Level& gameLevel) {
  QVConfig::DownloadRemoteUpdates();
  const LevelId id = gameLevel ? gameLevel->levelId : LevelId();
  const auto config = gameLevelConfigRepository->Get([&](const auto& level) { return level.levelId == id; });
  const std::string index = std::to_string(id.Index);
  if (!config) return Refuse(Compose("Level {0} has no entry under \"{1}\"", {index, ConfigNode}));
  if (config->SizeOx < 1 || config->SizeOy < 1)
    return Refuse(Compose("Level {0} has no cells: its size is {1} by {2}",
                          {index, std::to_string(config->SizeOx), std::to_string(config->SizeOy)}));

  const auto attempt = std::make_shared<GameLevelViewEntity>();
  attempt->LevelConfigEntity = config;
  attempt->LevelId = config->levelId;
  attempt->CurrentTurns = config->StartTurns;
  attempt->CurrentTarget = config->StartTarget;
  world->Use<Scenes>().Load(SceneName, LoadMode::Single, [=, signals = signalBus](Container& scene) {
    signals->Fire(OnLevelStartedSignal{gameLevel});
    scene.Bind<GameLevelViewEntity>().Instance(attempt).Into<GameLevelViewManager>();
  });
}

void GameFieldViewManager::Refuse(const std::string& reason) {
  ZemblaLogger::LogError(reason);
  lives->IncreaseLives();
  map->OpenMap();
  // Not over the loading screen, which would take the message along when it goes.
  world->routines.Run([this, popups = world->PersistentScene().container->Get<IPopupViewManager>()]() -> Routine {
    co_await Until([&] { return !popups->IsPopups(); });
    messages->ShowPopup({localization->GetTranslation("Oops!"),
                         localization->GetTranslation("This level cannot be played right now.")});
  });
}

}  // namespace lumora
