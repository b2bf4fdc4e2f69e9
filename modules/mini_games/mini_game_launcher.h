#pragma once
#include <memory>

#include "engine/services/signals.h"
#include "framework/contracts/customization.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/views.h"
#include "framework/popups/popup.h"

namespace lumora {

struct IMissions;

// Sees a mini-game through: from its scene, over its reward, which each launch pays once, to the popup with the result.
class MiniGameLauncher final : public IMiniGameLauncher {
 public:
  void Inject(Injector& needs);
  bool LaunchGame(const MiniGameInfo& info) override;
  void OnMiniGameInitialized(const MiniGameInitializedSignal& signal) override;

 private:
  void OnFinished(const MiniGameInfo& info, bool won);
  Items PayReward(IMiniGameInfo& info);
  void ShowResult(const MiniGameInfo& info, const Items& rewards);
  void Exit(const MiniGameInfo& info);

  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<IRewardManager> rewardManager;
  std::shared_ptr<ISeedManager> seedManager;
  std::shared_ptr<IItemsIconsManager> itemsIconsManager;
  std::shared_ptr<ILocalizationManager> localization;
  PopupOpener popups;

  bool isGameStarted = false;
  Subscription finished;  // until the game says so for the first time
};

// Leads from a mission into a mini-game, if the player has a ticket. That is spent when he begins to play.
class MiniGameConsumer final : public IMiniGameConsumer {
 public:
  void Inject(Injector& needs);
  void OnMissionNodeCompleted(const OnMissionNodeCompletedSignal& signal) override;
  void OnMiniGameStarted(const MiniGameStartedSignal& signal);

 private:
  std::shared_ptr<Container> container;
  std::shared_ptr<IMissions> missions;
  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IItemsManager> itemsManager;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  bool isTicketDue = false;  // it has led to a game that has not begun
};

// Shows what was won once the story's map is back. Only then the story goes on.
class MiniGameRewardFlyOffManager {
 public:
  void Inject(Injector& needs);
  void OnLoadingComplete(const OnLoadingCompleteSignal& signal);
  void ResumeMissions();  // now, or when all has been shown

 private:
  bool isShowing = false;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IMiniGameLauncher> launcher;
  std::shared_ptr<IGenericRewardScreenManager> rewardScreen;
};

}  // namespace lumora
