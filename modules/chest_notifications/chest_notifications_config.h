#pragma once
#include <memory>

#include "framework/contracts/notifications.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {

// The reminders of chests; null for one that is not configured. "{0}" in the first two bodies stands for the chest's
// name.
struct ChestNotificationsConfig {
  using Entry = std::shared_ptr<const LocalNotificationConfig>;
  Entry Claimable;         // so many seconds after the chest can be opened
  Entry ClaimableMorning;  // at that second of the day behind it, in local time
  Entry AppBackground;     // so many seconds after the player has left, when a chest waits to be started
};

struct ChestNotificationsConfigMapper : IMapper<QVConfigGroup, ChestNotificationsConfig> {
  std::shared_ptr<ChestNotificationsConfig> Map(const QVConfigGroup& group) override;
};

}  // namespace lumora
