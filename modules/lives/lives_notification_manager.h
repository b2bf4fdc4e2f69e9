#pragma once
#include <memory>
#include <optional>

#include "engine/services/container.h"
#include "framework/contracts/notifications.h"
#include "modules/lives/lives_player_profile.h"

namespace lumora {

// Keeps one notification for the moment at which all lives are back. What the service answers is saved when it comes.
class LivesNotificationManager {
 public:
  void Inject(Injector& needs);

  void UpdateNotification(DateTime now, const LivesConfigEntity& config);  // after every change of the lives
  void CheckPlayerProfileNotifications();                                  // tells the log which one is saved

 private:
  void RemoveNotification(DateTime now);
  void CreateNotification(DateTime time);
  std::optional<AllLivesNotificationEntity> Stored();

  std::shared_ptr<INotificationManager> notificationManager;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  // When the one fires that the service is making now. Its answer may outlive this object.
  std::shared_ptr<std::optional<DateTime>> awaited = std::make_shared<std::optional<DateTime>>();
};

}  // namespace lumora
