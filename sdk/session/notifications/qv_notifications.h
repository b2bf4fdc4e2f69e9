#pragma once
#include <functional>
#include <optional>
#include <stdexcept>
#include <string>
#include <variant>
#include <vector>

#include "base/date_time.h"
#include "base/guid.h"
#include "base/ordered_map.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/core/sdk_exceptions.h"

// Push notifications that the backend sends later, to this player or to others.
namespace lumora {

class Fields;

// To change a registered one, set what shall differ in a copy of it.
struct QVNotificationToSend {
  using Texts = OrderedMap<std::string, std::string>;

  Texts Title, Message;  // by language
  Texts Data;
  std::optional<std::string> Url;
  DateTime Time;

  QVNotificationToSend& SetTitle(std::string english) { return Title = {{"en", std::move(english)}}, *this; }
  QVNotificationToSend& SetMessage(std::string english) { return Message = {{"en", std::move(english)}}, *this; }
  QVNotificationToSend& SetDate(DateTime time) { return Time = time, *this; }
};

struct QVSinglePushNotification : QVNotificationToSend {
  Guid Id, Receiver;
  void Describe(Fields& fields);
};
struct QVGlobalPushNotification : QVNotificationToSend {
  Guid Id;
  std::vector<Guid> Receivers;
};
using QVPushNotification = std::variant<QVSinglePushNotification, QVGlobalPushNotification>;
using QVNotificationUpdate = QVSinglePushNotification;

struct NotificationException : std::runtime_error {
  explicit NotificationException(const std::string& message, Guid id = {}) : runtime_error(message), Id(id) {}
  Guid Id;  // of the notification concerned, if there is one
};
struct NotificationGenericException : NotificationException {
  NotificationGenericException(const backend::shared::GenericFailure& failure, Guid id);
  backend::shared::GenericFailureCode Code;
};
struct NotificationNotFoundException : NotificationException {
  using NotificationException::NotificationException;
};
struct NotificationIsAlreadySentException : NotificationException {
  using NotificationException::NotificationException;
};
struct NotificationIsAlreadyCanceledException : NotificationException {
  using NotificationException::NotificationException;
};
struct NotificationUsersAreNotSubscribedException : NotificationException {
  using NotificationException::NotificationException;
};
struct NotificationCancelDuringUpdateException : NotificationException {
  explicit NotificationCancelDuringUpdateException(const std::string& reason);
  std::string Reason;
};

struct QVNotifications {
  using OnSingle = std::function<void(const QVSinglePushNotification&)>;
  using OnList = std::function<void(const std::vector<QVSinglePushNotification>&)>;

  static bool IsSubscribed();  // never: no provider is linked

  // These can be listed, changed and cancelled from any of the player's devices.
  static void CreateNotification(const QVNotificationToSend& notification, OnSingle onSuccess, OnFail onFail);
  static void CreateNotification(const QVNotificationToSend& notification, Guid receiver, OnSingle onSuccess,
                                 OnFail onFail);
  static void UpdateNotification(const QVNotificationUpdate& update, OnSingle onSuccess,
                                 OnFail onFail);  // gets a new id
  static void CancelNotification(const QVSinglePushNotification& notification, std::function<void()> onSuccess,
                                 OnFail onFail);
  static std::vector<QVSinglePushNotification> GetCachedNotificationList();
  // Those still to come. Only with the player's own id does it renew the cache, and clear away the delivered ones.
  static void GetNotificationList(OnList onSuccess, OnFail onFail);
  static void GetNotificationList(Guid player, OnList onSuccess, OnFail onFail);

  static void CreateGlobalNotification(const QVNotificationToSend& notification, std::vector<Guid> receivers,
                                       std::function<void(const QVGlobalPushNotification&)> onSuccess, OnFail onFail);
  static void GetNotificationFromServer(Guid id, std::function<void(const QVPushNotification&)> onSuccess,
                                        OnFail onFail);
};

}  // namespace lumora
