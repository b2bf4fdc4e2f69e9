#pragma once
#include <memory>
#include <optional>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "modules/lives/lives_notification_manager.h"
#include "modules/lives/lives_player_profile.h"

namespace lumora {

struct LivesViewEntity {
  int Lives = 0;
  std::optional<float> SecondsToNextLive;  // none while no life is missing
};

// A level costs a life, and lives come back one by one, also while the game is closed: they are counted whenever
// somebody asks. With a configuration that makes no sense there are no lives for this run, and levels cost nothing.
class LivesManager : public ILivesManager {
 public:
  void Inject(Injector& needs);

  void CheckNewLives() override;
  bool TryToDecreaseLives() override;
  void IncreaseLives() override;
  std::optional<LivesViewEntity> GetState();  // none without lives

  // Before its first move a level can be left for nothing, also by the end of the program: its life is back at once,
  // or with the next start. A game that tells no moves costs its life as soon as it shows.
  void OnLevelOpened(const OnZudaDerLevelOpenedSignal& signal) { movesLeft = signal.AwailableMoves; }
  void OnLevelStarted(const OnLevelStartedSignal&);
  void OnLevelMovesChanged(const OnLevelMovesChangedSignal& signal);
  bool IsLevelUntouched();
  void GiveBackUntouched();

 private:
  std::shared_ptr<LivesConfigEntity> Config();
  LivesPlayerProfileEntity& Saved(const LivesConfigEntity& config);
  void CountNewLives(LivesPlayerProfileEntity& saved, const LivesConfigEntity& config);
  void OnFirstMove();

  std::shared_ptr<IRepository<LivesConfigEntity>> configs;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<ITimeManager> timeManager;
  std::shared_ptr<LivesNotificationManager> notifications;
  std::shared_ptr<Container> container;
  bool isOff = false;
  int movesLeft = 0;  // in the level that is played; 0 while it has told none
};

}  // namespace lumora
