/*
 * Decides what follows when the player moves between preloader, map and levels: each handler turns
 * a signal into calls on the view and level managers. A start or restart is paid for with a life,
 * and winning or leaving without failing returns it, with isLifeBack keeping one level from
 * returning it twice. Opened levels are collected in openedLevels until the loading screen has
 * finished.
 */
#include "framework/flow/game_states_flow_manager.h"

#include <utility>

#include "base/zembla_logger.h"

namespace lumora {

void GameStatesFlowManager::Inject(Injector& needs) {
  needs(container, "ProjectContainer");
  needs(signalBus);
  needs(livesManager);
  needs(levelManager);
  needs.All(levelSources);
  needs(levelViewManager);
  needs(comingSoonViewManager);
  needs(loadingViewManager);
  // From here on the managers may be absent, so each use below tests the pointer first.
  needs.Optional(mapViewLevelsManager);
  needs.Optional(mapScreenManager);
  needs.Optional(topPanelViewManager);
  needs.Optional(timeBonusViewManager);
  needs.Optional(showableRewardsViewManager);
}

// --- map

void GameStatesFlowManager::OnPreloaderExit(const PreloaderExitFlowParametrizedSignal&) {
  if (mapViewLevelsManager) {
    mapViewLevelsManager->OpenMap();
  } else {
    ZemblaLogger::LogError("Map module not find");
  }
  if (timeBonusViewManager) timeBonusViewManager->ShowAllAvailablePopups();
  if (showableRewardsViewManager) showableRewardsViewManager->ShowAllAvailableRewards();
}

void GameStatesFlowManager::OnMapRequested(const SeparatedMapRequestSignal&) {
  if (mapViewLevelsManager) mapViewLevelsManager->OpenMap();
}

void GameStatesFlowManager::OnRegionsEntered(const OnRegionsEnteredSignal&) {
  ShowTopPanel();
  livesManager->CheckNewLives();
  if (mapScreenManager) mapScreenManager->ShowMap();
}

void GameStatesFlowManager::OnMapEntered(const OnMapEnteredSignal&) { ShowTopPanel(); }

void GameStatesFlowManager::ShowTopPanel() {
  if (topPanelViewManager) topPanelViewManager->SetActive(true);
}

// --- levels

bool GameStatesFlowManager::IsEverythingPlayed() {
  // Both conditions are needed: a completed current level that still has a next one does not block
  // a start.
  const Level current = levelManager->GetCurrentLevel();
  return levelManager->WasCompletedBefore(current) && !levelManager->GetNextLevel(current);
}

Level GameStatesFlowManager::Latest(const Level& level) const {
  // The first source that knows the id wins. A null level, or one that no source knows, comes back
  // as it was passed.
  if (level)
    for (const auto& source : levelSources)
      if (Level latest = source->Find(level->levelId)) return latest;
  return level;
}

void GameStatesFlowManager::OnLevelStartRequested(const LevelStartRequestSignal& signal) {
  const Level level = signal.Level ? signal.Level : levelManager->GetCurrentLevel();
  // Event levels skip the check for an exhausted campaign but still cost a life.
  const bool isOfEvent = level && level->LevelType == LevelType::Event;
  if (!isOfEvent && IsEverythingPlayed()) {
    comingSoonViewManager->Show();
    return signalBus->Fire(OnLevelStartRefusedSignal{});
  }
  if (!livesManager->TryToDecreaseLives()) return signalBus->Fire(OnLevelStartRefusedSignal{});
  // The level is captured by value, since the callback may run after the signal is gone. Latest is
  // asked only then, so it sees the sources as they are at loading time.
  loadingViewManager->Show({LoadingContextEntity::DIRECTION_TO_ZUDADER_LEVEL, nullptr},
                           [this, level](BasePopup*) { levelViewManager->LoadLevel(Latest(level)); });
}

// At once, without a loading screen.
void GameStatesFlowManager::OnLevelRestartRequested(const LevelRestartRequestSignal& signal) {
  const Level& level = signal.BaseGameLevelViewEntity->LevelConfigEntity;
  if (livesManager->TryToDecreaseLives()) {
    levelViewManager->LoadLevel(level);
  } else {
    levelManager->FailLevel(level);
    signalBus->Fire(OnLevelStartRefusedSignal{});
  }
}

// At once, as the player may leave the game from here.
void GameStatesFlowManager::OnLevelCompleted(const OnLevelCompletedSignal&) {
  livesManager->IncreaseLives();
  isLifeBack = true;
}

void GameStatesFlowManager::OnLevelExit(const GameFieldExitFlowParametrizedSignal& signal) {
  // The exchange stands first so that every exit clears the flag, even a failed one. After a win
  // it yields true and no life is added; without a win, an exit that is not failed adds one.
  if (!std::exchange(isLifeBack, false) && !signal.GameFieldExitSignalEntity.IsFailed) livesManager->IncreaseLives();
}

void GameStatesFlowManager::OnLevelOpened(const OnZudaDerLevelOpenedSignal& signal) {
  openedLevels.push_back(signal.LevelNum);
}

void GameStatesFlowManager::OnLoadingComplete(const OnLoadingCompleteSignal&) {
  // The queue is emptied before the loop, so a level opened meanwhile waits for the next loading
  // and does not disturb the iteration.
  for (const int level : std::exchange(openedLevels, {})) {
    container->Get<IGameplayTutorialsManager>()->TryToShowTutorial(level);
    if (const auto boosters = container->Find<IZudaDerPregameBoostersManager>()) boosters->OpenPregameBoosterPopup();
  }
}

}  // namespace lumora
