#include "modules/puzzle/scene_loader.h"

#include <string>

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/objects/scenes.h"
#include "engine/objects/world.h"
#include "framework/scenes/scene_manager.h"
#include "puzzle/core/board/level.h"
#include "puzzle/view/level_end.h"
#include "puzzle/view/pool/initialize_pool_helper.h"

namespace lumora {

namespace {

// Its own place in the ordered list of all levels, also when the player is further.
int PlaceOf(const BaseLevelConfigEntity& level, IRepository<BaseLevelConfigEntity>& all) {
  const auto before = all.GetAll([&](const BaseLevelConfigEntity& other) { return other.levelId < level.levelId; });
  return static_cast<int>(before.size()) + 1;
}

}  // namespace

void ZudaDerSceneLoaderViewManager::Inject(Injector& needs) {
  needs(world);
  needs(signalBus);
  needs(levelManager);
  preparing = signalBus->On<LevelStartRequestSignal>([this](const LevelStartRequestSignal& signal) {
    Prepare(signal.Level ? signal.Level : levelManager->GetCurrentLevel());
  });
}

// While the loading screen comes up.
void ZudaDerSceneLoaderViewManager::Prepare(const Level& config) {
  const std::string scene = std::string(SceneFolder).append(SceneName);
  if (AssetBundle* const holder = world->Use<Assets>().FindHolder(scene)) holder->Prepare(scene, nullptr);
  const auto level = std::dynamic_pointer_cast<ZudaDerLevelConfigEntity>(config);
  if (level) InitializePoolHelper::Prepare(*world, *level->Match3Level);
}

void ZudaDerSceneLoaderViewManager::LoadLevel(const Level& config) {
  const auto level = std::dynamic_pointer_cast<ZudaDerLevelConfigEntity>(config);
  if (!level) return ZemblaLogger::LogError("Only levels of the puzzle can be opened here");
  // While the scene is being set up; the manager lives as long as the game.
  const auto bindings = [this, level](Container& scene) {
    const auto& match3Level = level->Match3Level;
    // Levels of events stand outside the main line: no tutorial belongs to them.
    const bool isOfEvent = level->LevelType == LevelType::Event;
    match3Level->LevelNumber = isOfEvent ? 0 : PlaceOf(*level, *scene.Get<IRepository<BaseLevelConfigEntity>>());
    signalBus->Fire(OnZudaDerLevelOpenedSignal{match3Level->LevelNumber, level->Version,
                                               match3Level->LimitationSetting.LimitValue});
    scene.Rebind<puzzle::Match3Level>().Instance(match3Level);
    scene.Rebind<ZudaDerLevelConfigEntity>().Instance(level);
    signalBus->Fire(OnLevelStartedSignal{level});
  };
  // At once, for nothing waits for it: the loading screen ends by the clock.
  world->Use<Scenes>().Load(SceneName, LoadMode::Single, bindings);
  world->Use<SceneHistory>().AddScene(SceneName, false);
}

}  // namespace lumora
