#pragma once
#include <memory>

#include "engine/services/container.h"
#include "framework/contracts/notifications.h"
#include "modules/time_bonus/time_bonus_config.h"
#include "modules/time_bonus/time_bonus_player_profile.h"

namespace lumora {

// Reminds the player of a bonus that can be claimed again, and of a new period.
class TimeBonusNotificationsManager {
 public:
  void Inject(Injector& needs);

  void CreateCooldownNotification(const TimeBonusConfigEntity& bonus, const TimeBonusPlayerProfileEntity& progress);
  void CreatePeriodNotification(const TimeBonusConfigEntity& bonus, const TimeBonusPlayerProfileEntity& progress);
  void CancelCooldownNotification(const TimeBonusConfigEntity& bonus);
  void CancelPeriodNotification(const TimeBonusConfigEntity& bonus);

 private:
  void CreateNotification(const std::string& localId, const std::string& title, DateTime time);
  void CancelNotification(const std::string& localId);

  std::shared_ptr<INotificationManager> notificationManager;
  std::shared_ptr<ITimeManager> timeManager;
  std::shared_ptr<IPlayerProfileManager> profileManager;
};

}  // namespace lumora
