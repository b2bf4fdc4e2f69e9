#pragma once
#include <memory>
#include <string>

#include "engine/device/notification_service.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/services.h"

namespace lumora {

// A notification as the device's service takes it. The subtitle has no place there.
class LocalNotificationBaseAndroid : public GameNotificationBase {
 public:
  explicit LocalNotificationBaseAndroid(std::string metadata = "");
  LocalNotificationBaseAndroid(const SystemNotification& delivered, int id, std::string channel);

  SystemNotification Record() const;  // throws std::invalid_argument when it is never to be delivered
};

using PendingNotifications = OrderedMap<int, std::shared_ptr<PendingNotification>>;

// What this device has been asked to show, by its numbers, and whether the player wants to be reminded at all.
struct LocalNotificationPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<LocalNotificationPlayerProfile> FullName =
      "Assets.Modules.LocalNotifications.Entities.LocalNotificationPlayerProfile";
  lumora::PendingNotifications PendingNotifications;
  bool AreLocalNotificationsEnabled = false;

  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile&) override { return false; }
};

}  // namespace lumora
