/*
 * Maps the module's config node to an entity and puts the installer's settings into the module's
 * container.
 */
#include "modules/local_notifications/notifications_config.h"

namespace lumora {

std::shared_ptr<LocalNotificationsConfigEntity> LocalNotificationsConfigEntityMapper::Map(const QVConfigGroup& group) {
  const auto config = std::make_shared<LocalNotificationsConfigEntity>();
  // A node without a limit gets five minutes.
  config->NotificationLoginTimeLimitInMinutes = group.TryGetInt("notification_login_time_limit_minutes").value_or(5);
  config->SoftPromptDisplayFlow = group.GetFlow("soft_prompt_display_flow");
  return config;
}

// Assigns to the object the container hands out and does not bind a new one.
void LocalNotificationsSettingsInstaller::InstallBindings(Container& project) {
  *project.Get<Container>(LocalNotificationsModuleContainer)->Get<LocalNotificationsSettingsConfig>() = Settings;
}

}  // namespace lumora
