#pragma once
#include <memory>
#include <vector>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/services.h"
#include "framework/contracts/views.h"

namespace lumora {

// Moves the player between the screens of the game. It owns none of them: it hears what happened and asks the modules.
// Works with any subset of them.
class GameStatesFlowManager {
 public:
  void Inject(Injector& needs);

  void OnPreloaderExit(const PreloaderExitFlowParametrizedSignal&);
  void OnLevelCompleted(const OnLevelCompletedSignal&);
  void OnLevelExit(const GameFieldExitFlowParametrizedSignal& signal);
  void OnMapRequested(const SeparatedMapRequestSignal&);
  void OnRegionsEntered(const OnRegionsEnteredSignal&);
  void OnMapEntered(const OnMapEnteredSignal&);
  void OnLevelStartRequested(const LevelStartRequestSignal& signal);
  void OnLevelRestartRequested(const LevelRestartRequestSignal& signal);
  void OnLevelOpened(const OnZudaDerLevelOpenedSignal& signal);
  void OnLoadingComplete(const OnLoadingCompleteSignal&);

 private:
  bool IsEverythingPlayed();
  Level Latest(const Level& level) const;
  void ShowTopPanel();

  std::shared_ptr<Container> container;  // the project's
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ILivesManager> livesManager;
  std::shared_ptr<ILevelManager> levelManager;
  std::vector<std::shared_ptr<ILevelSource>> levelSources;
  std::shared_ptr<ILevelViewManager> levelViewManager;
  std::shared_ptr<IComingSoonViewManager> comingSoonViewManager;
  std::shared_ptr<ILoadingViewManager> loadingViewManager;
  std::vector<int> openedLevels;  // numbers; their first words wait until the loading screen is gone
  bool isLifeBack = false;        // that of the present level

  // Empty in a game without them.
  std::shared_ptr<IMapViewManager> mapViewLevelsManager;
  std::shared_ptr<IMapScreenManager> mapScreenManager;
  std::shared_ptr<ITopPanelViewManager> topPanelViewManager;
  std::shared_ptr<ITimeBonusViewManager> timeBonusViewManager;
  std::shared_ptr<IShowableRewardsViewManager> showableRewardsViewManager;
};

}  // namespace lumora
