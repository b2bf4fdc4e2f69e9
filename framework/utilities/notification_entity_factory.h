#pragma once
#include "framework/contracts/notifications.h"
#include "sdk/session/notifications/qv_notifications.h"

namespace lumora {

using INotificationEntityFactory =
    IMultipleTypeFactory<NotificationEntity, QVSinglePushNotification, QVGlobalPushNotification, QVPushNotification>;

// Turns the SDK's push notifications into the game's own records. One of either kind has no recipients there.
struct NotificationEntityFactory : INotificationEntityFactory {
  NotificationEntity Create(const QVSinglePushNotification& from) override;
  NotificationEntity Create(const QVGlobalPushNotification& from) override;
  NotificationEntity Create(const QVPushNotification& from) override;
};

}  // namespace lumora
