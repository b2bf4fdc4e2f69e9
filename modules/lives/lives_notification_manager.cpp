#include "modules/lives/lives_notification_manager.h"

#include "base/log.h"
#include "base/zembla_logger.h"

namespace lumora {
namespace {

// Ordinary while the player is offline.
void LogNotificationFailure(const std::exception& error) { ZemblaLogger::LogWarning(log::TextOf(error)); }

void StoreNotification(IPlayerProfileManager& profileManager, std::optional<AllLivesNotificationEntity> notification) {
  const auto profile = profileManager.GetOrEmpty<LivesPlayerProfile>();
  if (!profile->Lives) return;
  profile->Lives->AllLivesNotification = std::move(notification);
  profileManager.Save();
}

}  // namespace

void LivesNotificationManager::Inject(Injector& needs) {
  needs(notificationManager);
  needs(profileManager);
}

std::optional<AllLivesNotificationEntity> LivesNotificationManager::Stored() {
  const auto profile = profileManager->GetOrEmpty<LivesPlayerProfile>();
  return profile->Lives ? profile->Lives->AllLivesNotification : std::nullopt;
}

void LivesNotificationManager::UpdateNotification(DateTime now, const LivesConfigEntity& config) {
  const LivesPlayerProfileEntity& lives = *profileManager->GetOrEmpty<LivesPlayerProfile>()->Lives;
  const int64_t missing = config.MaxLives - lives.CurrentLives;
  if (missing <= 0) return RemoveNotification(now);
  const DateTime full = lives.LastTimerStartedAt + missing * std::chrono::seconds(config.TimeToGetNextLive);
  if (lives.AllLivesNotification && lives.AllLivesNotification->NotificationTime == full) return;
  if (*awaited == full) return;
  RemoveNotification(now);
  CreateNotification(full);
}

void LivesNotificationManager::RemoveNotification(DateTime now) {
  awaited->reset();
  const auto stored = Stored();
  if (!stored) return;
  if (stored->NotificationTime < now) return StoreNotification(*profileManager, {});  // it has fired
  const std::string& id = stored->AllLivesNotificationId;
  const auto cancelled = [profileManager = profileManager, id] {
    const auto profile = profileManager->GetOrEmpty<LivesPlayerProfile>();
    const auto kept = profile->Lives ? profile->Lives->AllLivesNotification : std::nullopt;
    // Another one may have taken its place meanwhile.
    if (kept && kept->AllLivesNotificationId == id) StoreNotification(*profileManager, {});
  };
  notificationManager->CancelNotification(id, cancelled, LogNotificationFailure);
}

void LivesNotificationManager::CreateNotification(DateTime time) {
  NotificationEntity notification;
  notification.Title = {{"eng", "All lives restored!"}};
  notification.Time = time;
  *awaited = time;
  const auto created = [=, self = *this](const NotificationEntity& made) {
    // The lives may have changed while a slow server made it.
    if (*self.awaited != time) return self.notificationManager->CancelNotification(made.Id, {}, LogNotificationFailure);
    self.awaited->reset();
    StoreNotification(*self.profileManager, AllLivesNotificationEntity{made.Id, time});
  };
  const auto failed = [awaited = awaited, time](const std::exception& error) {
    if (*awaited == time) awaited->reset();
    LogNotificationFailure(error);
  };
  notificationManager->CreateNotification(notification, created, failed);
}

void LivesNotificationManager::CheckPlayerProfileNotifications() {
  const auto stored = Stored();
  if (!stored) return;
  const DateTime time = stored->NotificationTime;
  ZemblaLogger::LogWarning("AllLivesNotification: " + time.IsoText() + " (" + KindOf(time) + ")");
}

}  // namespace lumora
