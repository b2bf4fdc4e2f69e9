#include "modules/time_bonus/time_bonus_notifications_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "modules/time_bonus/time_bonus_manager.h"

namespace lumora {
namespace {

std::string CooldownName(const TimeBonusConfigEntity& bonus) { return "time_bonus_" + bonus.Id + "_cooldown"; }
std::string PeriodName(const TimeBonusConfigEntity& bonus) { return "time_bonus_" + bonus.Id + "_period"; }

// Ordinary while the player is offline.
void LogBonusNotificationError(const std::exception& error) {
  ZemblaLogger::LogWarning(std::string("Notification error. ") + error.what());
}

}  // namespace

void TimeBonusNotificationsManager::Inject(Injector& needs) {
  needs(notificationManager);
  needs(timeManager);
  needs(profileManager);
}

void TimeBonusNotificationsManager::CreateCooldownNotification(const TimeBonusConfigEntity& bonus,
                                                               const TimeBonusPlayerProfileEntity& progress) {
  CreateNotification(CooldownName(bonus), "Time bonus " + bonus.Id + " is waiting for you!",
                     CooldownEnd(bonus, progress));
}

void TimeBonusNotificationsManager::CreatePeriodNotification(const TimeBonusConfigEntity& bonus,
                                                             const TimeBonusPlayerProfileEntity& progress) {
  CreateNotification(PeriodName(bonus), "Time time bonus period " + bonus.Id + " started!", PeriodEnd(bonus, progress));
}

void TimeBonusNotificationsManager::CancelCooldownNotification(const TimeBonusConfigEntity& bonus) {
  CancelNotification(CooldownName(bonus));
}
void TimeBonusNotificationsManager::CancelPeriodNotification(const TimeBonusConfigEntity& bonus) {
  CancelNotification(PeriodName(bonus));
}

void TimeBonusNotificationsManager::CreateNotification(const std::string& localId, const std::string& title,
                                                       DateTime time) {
  NotificationEntity notification;
  notification.Title = {{"eng", title}};
  notification.Time = time;
  const auto created = [profileManager = profileManager, localId, time](const NotificationEntity& made) {
    profileManager->GetOrEmpty<TimeBonusPlayerProfile>()->TimeBonusNotifications.push_back({localId, made.Id, time});
    profileManager->Save();
  };
  notificationManager->CreateNotification(notification, created, LogBonusNotificationError);
}

void TimeBonusNotificationsManager::CancelNotification(const std::string& localId) {
  auto& stored = profileManager->GetOrEmpty<TimeBonusPlayerProfile>()->TimeBonusNotifications;
  const auto found = std::ranges::find(stored, localId, &TimeBonusNotificationPlayerProfileEntity::LocalId);
  if (found == stored.end()) return;
  if (found->EndDate > timeManager->GetCurrentTime())
    notificationManager->CancelNotification(found->RemoteId, {}, LogBonusNotificationError);
  stored.erase(found);
  profileManager->Save();
}

}  // namespace lumora
