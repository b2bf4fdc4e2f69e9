/*
 * Passes the static notification calls on to the session's NotificationController, provided the
 * SDK is far enough along. Requests need a completed login; the guard gets onFail to report
 * through, and a null result ends the call there. Reading the cached list needs only
 * initialisation and sends nothing. The exception constructors here put the backend's reasons into
 * a form that callers can tell apart by type.
 */
#include "sdk/session/notifications/qv_notifications.h"

#include "sdk/core/sdk_state_checker.h"
#include "sdk/session/notifications/notification_controller.h"

namespace lumora {

// Lists the inherited members as well, since the base struct has no Describe of its own. The
// strings are the names that Fields gets, so renaming a member need not change them.
void QVSinglePushNotification::Describe(Fields& fields) {
  fields("Title", Title);
  fields("Message", Message);
  fields("Data", Data);
  fields("Url", Url);
  fields("Time", Time);
  fields("Id", Id);
  fields("Receiver", Receiver);
}

NotificationGenericException::NotificationGenericException(const backend::shared::GenericFailure& failure, Guid id)
    : NotificationException(failure.Message, id), Code(failure.Code) {}

// The message has the reason behind a fixed prefix, while Reason keeps it bare, for example "too
// late". No id is passed on, so Id stays empty.
NotificationCancelDuringUpdateException::NotificationCancelDuringUpdateException(const std::string& reason)
    : NotificationException("NotificationController:: Notification is canceled during update. " + reason),
      Reason(reason) {}

bool QVNotifications::IsSubscribed() {
  // Runs although the answer is constant, so a call before initialisation is still checked.
  SdkStateChecker::CheckInitComplete("check \"isSubscribed\" to notifications");
  return false;
}

void QVNotifications::CreateNotification(const QVNotificationToSend& notification, OnSingle onSuccess, OnFail onFail) {
  // The login is checked here because the player's id is needed to choose the receiver; the
  // overload then checks again for the controller.
  if (const SdkRuntime* sdk = SdkStateChecker::CheckLogInComplete("create notification", onFail))
    CreateNotification(notification, sdk->LocalUserId(), std::move(onSuccess), std::move(onFail));
}

void QVNotifications::CreateNotification(const QVNotificationToSend& notification, Guid receiver, OnSingle onSuccess,
                                         OnFail onFail) {
  if (auto* controller = AfterLogin<NotificationController>("create notification", onFail))
    controller->CreateNotification(notification, receiver, {}, onSuccess, onFail);
}

void QVNotifications::UpdateNotification(const QVNotificationUpdate& update, OnSingle onSuccess, OnFail onFail) {
  if (auto* controller = AfterLogin<NotificationController>("update notification", onFail))
    controller->UpdateNotification(update, onSuccess, onFail);
}

void QVNotifications::CancelNotification(const QVSinglePushNotification& notification, std::function<void()> onSuccess,
                                         OnFail onFail) {
  if (auto* controller = AfterLogin<NotificationController>("cancel notification", onFail))
    controller->CancelNotification(notification, onSuccess, onFail);
}

// Returns a copy, which later changes in the controller do not touch, and an empty list when there
// is no controller yet.
std::vector<QVSinglePushNotification> QVNotifications::GetCachedNotificationList() {
  const auto* controller = AfterInit<NotificationController>("get cached notification list");
  return controller ? controller->Notifications() : std::vector<QVSinglePushNotification>();
}

void QVNotifications::GetNotificationList(OnList onSuccess, OnFail onFail) {
  // An empty Guid stands for no named player; what that means is left to LoadNotifications.
  GetNotificationList({}, std::move(onSuccess), std::move(onFail));
}

void QVNotifications::GetNotificationList(Guid player, OnList onSuccess, OnFail onFail) {
  if (auto* controller = AfterLogin<NotificationController>("get notification list", onFail))
    controller->LoadNotifications(player, onSuccess, onFail);
}

void QVNotifications::CreateGlobalNotification(const QVNotificationToSend& notification, std::vector<Guid> receivers,
                                               std::function<void(const QVGlobalPushNotification&)> onSuccess,
                                               OnFail onFail) {
  if (auto* controller = AfterLogin<NotificationController>("create global notification", onFail))
    controller->CreateGlobalNotification(notification, receivers, onSuccess, onFail);
}

void QVNotifications::GetNotificationFromServer(Guid id, std::function<void(const QVPushNotification&)> onSuccess,
                                                OnFail onFail) {
  if (auto* controller = AfterLogin<NotificationController>("get notification from server", onFail))
    controller->GetNotificationFromServer(id, onSuccess, onFail);
}

}  // namespace lumora
