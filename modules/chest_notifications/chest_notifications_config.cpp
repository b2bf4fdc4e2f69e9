/*
 * Reads the three chest reminders from the config group, each from its own node under
 * "chests_notifications". The entries are read independently, so each may be null without
 * affecting the others, and the scheduler checks for that before using one.
 */
#include "modules/chest_notifications/chest_notifications_config.h"

#include "base/zembla_logger.h"

namespace lumora {
namespace {

// A broken entry leaves the others alone.
ChestNotificationsConfig::Entry ReadEntry(const QVConfigGroup& group, const std::string& name,
                                          const char* secondsName) {
  // An absent node is an ordinary case and gives null without a log entry, unlike one that fails
  // while being read.
  const auto node = group.TryGetNode("chests_notifications." + name);
  if (!node) return nullptr;
  try {
    // Texts read this way may be missing and then become empty; the seconds and the body are read
    // directly, and an exception from them discards the entry.
    const auto optional = [&](const char* key) { return node->TryGetString(key).value_or(""); };
    return std::make_shared<LocalNotificationConfig>(
        LocalNotificationConfig{node->GetLong(secondsName), optional("title"), node->GetString("body"),
                                optional("group"), optional("iconSmall"), optional("iconLarge")});
  } catch (const std::exception& error) {
    ZemblaLogger::LogError(error);
    return nullptr;
  }
}

}  // namespace

std::shared_ptr<ChestNotificationsConfig> ChestNotificationsConfigMapper::Map(const QVConfigGroup& group) {
  // The values are matched to the fields by position, so the order must follow the struct. Each
  // entry names its seconds differently because they count from different points: the chest being
  // ready, midnight, or the player leaving.
  return std::make_shared<ChestNotificationsConfig>(
      ChestNotificationsConfig{ReadEntry(group, "chest_claimable", "seconds_from_now_offset"),
                               ReadEntry(group, "chest_claimable_morning", "seconds_from_midnight"),
                               ReadEntry(group, "chest_app_background", "seconds_after_backgrounding")});
}

}  // namespace lumora
