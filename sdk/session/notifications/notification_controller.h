/*
 * Declares the controller to which the static QVNotifications calls pass their arguments and
 * callbacks. Requests report through a success or a failure callback, while the player's own
 * notifications stay in one list in memory that can be read without a request. The private helpers
 * split the work between the push service client, which this class owns, and the exchange
 * controller, which it only borrows and which must therefore outlive it.
 */
#pragma once
#include <optional>
#include <vector>

#include "backend/api/chimer.h"
#include "sdk/session/exchange/exchange_controller.h"
#include "sdk/session/notifications/qv_notifications.h"

namespace lumora {

// Registers notifications with the push service, which cannot list them; so each that has one receiver is also left for
// that player in the exchange. It calls back safely.
class NotificationController : public BaseController {
 public:
  using OnSingle = QVNotifications::OnSingle;

  NotificationController(SdkRuntime& sdk, ExchangeController& exchange,
                         backend::chimer::NotificationServiceClient chimer)
      : BaseController(sdk), exchange(exchange), chimer(std::move(chimer)) {}

  // Refers to the live list, so whoever keeps the result across a later change must copy it, as
  // GetCachedNotificationList does.
  const std::vector<QVSinglePushNotification>& Notifications() const { return notifications; }  // the player's own

  void CreateNotification(const QVNotificationToSend& content, Guid receiver, std::optional<Guid> replaced,
                          OnSingle onSuccess, OnFail onFail);
  void CreateGlobalNotification(const QVNotificationToSend& content, const std::vector<Guid>& receivers,
                                std::function<void(const QVGlobalPushNotification&)> onSuccess, OnFail onFail);
  void UpdateNotification(const QVNotificationUpdate& update, OnSingle onSuccess, OnFail onFail);
  void CancelNotification(const QVSinglePushNotification& notification, std::function<void()> onSuccess, OnFail onFail);
  // The player may be an empty Guid: the list call that names no player passes one.
  void LoadNotifications(Guid player, QVNotifications::OnList onSuccess, OnFail onFail);
  void InitialLoadNotifications(std::function<void()> onSuccess, std::function<void()> onFail);
  void GetNotificationFromServer(Guid id, std::function<void(const QVPushNotification&)> onSuccess, OnFail onFail);

 private:
  // What the exchange holds for a player.
  struct Records {
    std::vector<QVSinglePushNotification> toCome;
    std::vector<ExchangeIdentifier> over;  // delivered, or unreadable
  };

  void ReadRecords(Guid player, std::function<void(const Records&)> onSuccess, OnFail onFail);
  // Takes a list of receivers and yields a bare id, so single and global notifications can both go
  // through it.
  void Register(const QVNotificationToSend& content, const std::vector<Guid>& receivers, std::optional<Guid> replaced,
                std::function<void(Guid id)> onSuccess, OnFail onFail);
  void Forget(const QVSinglePushNotification& notification, std::function<void()> onSuccess, OnFail onFail);
  ExchangeIdentifier RecordOf(const QVSinglePushNotification& notification) const;
  backend::chimer::NotificationID IdOnServer(Guid id) const;

  ExchangeController& exchange;
  const backend::chimer::NotificationServiceClient chimer;
  std::vector<QVSinglePushNotification> notifications;
};

}  // namespace lumora
