#pragma once
#include <memory>
#include <optional>

#include "engine/services/container.h"
#include "engine/services/signals.h"
#include "framework/contracts/inventory.h"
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

 private:
  std::shared_ptr<LivesConfigEntity> Config();
  LivesPlayerProfileEntity& Saved(const LivesConfigEntity& config);
  void AddNewLives(LivesPlayerProfileEntity& saved, const LivesConfigEntity& config);

  std::shared_ptr<IRepository<LivesConfigEntity>> configs;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<ITimeManager> timeManager;
  std::shared_ptr<LivesNotificationManager> notifications;
  std::shared_ptr<Container> container;
  bool isOff = false;
};

}  // namespace lumora
