#include "modules/re_engagement/re_engagement_notifications.h"

#include "base/zembla_logger.h"
#include "sdk/session/profile/player_profile.h"

namespace lumora {
namespace {

constexpr const char* NodeName = "re_engagement_notification";

ReEngagementNotificationConfig ReadNotification(const QVConfigGroup& node) {
  const auto optional = [&](const char* key) { return node.TryGetString(key).value_or(""); };
  return {{node.GetLong("seconds_from_now"), optional("title"), node.GetString("body"), optional("group"),
           optional("iconSmall"), optional("iconLarge")}};
}

}  // namespace

std::shared_ptr<ReEngagementNotificationsConfig> ReEngagementNotificationsConfigMapper::Map(
    const QVConfigGroup& group) {
  const auto config = std::make_shared<ReEngagementNotificationsConfig>();
  for (const QVConfigGroup& node : group.GetNode(NodeName).Groups())
    config->ReEngagementConfig.push_back(ReadNotification(node));
  return config;
}

std::shared_ptr<ReEngagementNotificationConfig> ReEngagementConfigMapper::Map(const QVConfigGroup& group) {
  return std::make_shared<ReEngagementNotificationConfig>(ReadNotification(group.GetNode(NodeName)));
}

void ReEngagementNotificationsPlayerProfile::Describe(Fields& fields) {
  fields("ScheduledNotifications", ScheduledNotifications, {CofferDontSave});
}

void ReEngagementNotificationsManager::Inject(Injector& needs) {
  needs(localization);
  needs(notifications);
  needs(configs);
  needs(profiles);
}

void ReEngagementNotificationsManager::Initialize() {
  const auto profile = profiles->GetOrEmpty<ReEngagementNotificationsPlayerProfile>();
  Cancel(profile->ScheduledNotifications);
  Schedule(profile->ScheduledNotifications);
  profiles->Save();
}

void ReEngagementNotificationsManager::Cancel(std::vector<int>& scheduled) {
  for (const int id : scheduled) notifications->CancelScheduledNotification(id);
  scheduled.clear();
}

void ReEngagementNotificationsManager::Schedule(std::vector<int>& scheduled) {
  std::shared_ptr<ReEngagementNotificationsConfig> config;
  try {
    config = configs->GetFromRoot();
  } catch (const std::exception& error) {
    ZemblaLogger::LogError(error);
  }
  if (!config)
    return ZemblaLogger::LogError(
        "[ReEngagementNotificationsManager] reEngagementNotificationsConfig is null, can't schedule notification");
  for (const ReEngagementNotificationConfig& entry : config->ReEngagementConfig)
    scheduled.push_back(notifications->ScheduleNotification(
        localization->GetTranslation(entry.Title), localization->GetTranslation(entry.Body), entry.Seconds,
        {LocalNotificationsLoginPromptSource::Reactivation, entry.Group, entry.IconSmall, entry.IconLarge, "", 1}));
}

}  // namespace lumora
