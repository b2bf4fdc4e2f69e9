/*
 * Answers questions about permissions from the Android notification service, or with a fixed
 * refusal on desktop. Both requests answer through the callback without waiting for anything, and
 * are coroutines only because the interface returns a Routine.
 */
#include "modules/local_notifications/permissions_queriers.h"

#include "engine/device/device.h"
#include "engine/device/notification_service.h"

namespace lumora {

Routine LocalNotificationsAndroidPermissionsQuerier::AskForNotificationsPermissions(OnAnswer onAnswer) {
  Call(onAnswer, LocalNotificationsPermissionsQuery{.PermissionGranted = true});
  co_return;
}

bool LocalNotificationsAndroidPermissionsQuerier::AreLocalNotificationsAllowed() {
  return Device::Current().notifications->AreEnabled();
}

bool LocalNotificationsAndroidPermissionsQuerier::AreLocalNotificationsAllowedForChannel(const std::string& id) {
  const auto channel = Device::Current().notifications->FindChannel(id);
  // A channel that is not found counts as blocked, like one with importance 0, which is Android's
  // value for a channel that is switched off.
  return channel && channel->importance > 0;
}

Routine LocalNotificationsDesktopPermissionsQuerier::AskForNotificationsPermissions(OnAnswer onAnswer) {
  Call(onAnswer, LocalNotificationsPermissionsQuery{.ErrorMessage = "Not supported on desktop"});
  co_return;
}

}  // namespace lumora
