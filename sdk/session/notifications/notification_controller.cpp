/*
 * Schedules push notifications for players, cancels them and reads them back. A notification for
 * one receiver lives in three places: the push service, which delivers it, a record in the
 * exchange, and the list in notifications. Creating goes through Register, then the record, then
 * the list; cancelling asks the push service first and then lets Forget remove the other two.
 * Loading goes the other way: ReadRecords sorts the records into those to come and those that are
 * over, and its callers replace the list and delete the latter. Failures reach the game as typed
 * exceptions through onFail.
 */
#include "sdk/session/notifications/notification_controller.h"

#include <charconv>

#include "sdk/core/settings/settings.h"
#include "sdk/core/time/time_controller.h"
#include "sdk/session/profile/json_flattenizer.h"

namespace lumora {
namespace {

namespace push = backend::chimer;

constexpr const char* NOTIFICATIONS_EXCHANGE_GROUP = "$notifications";
// Register writes the receivers under this label and CreatePushNotification looks for them there,
// so both must use the same one.
constexpr const char* RecipientsLabel = "signet_ids";
constexpr int64_t LastUnixSecond = 253402300799;  // of the year 9999

// The template keeps the exact type of the error, so the game can catch the derived class after
// rethrowing.
template <class Exception>
void FailWith(const OnFail& onFail, Exception error) {
  SafeCallback::Call(onFail, std::make_exception_ptr(std::move(error)));
}

template <class To, class From>
OrderedMap<std::string, To> TextsAs(const OrderedMap<std::string, From>& texts) {
  // Converts by plain assignment, entry by entry, and leaves the keys as they are.
  OrderedMap<std::string, To> converted;
  for (const auto& [key, text] : texts) converted[key] = text;
  return converted;
}

// Nothing for a notification without receivers, or with a receiver or time that cannot be read.
std::optional<QVPushNotification> CreatePushNotification(const push::Notification& fetched, Guid id) {
  const std::string& time = fetched.SendAfter;
  int64_t seconds = 0;
  // The whole text must be a number of seconds: "1700000000" is taken, while "1700000000.5" stops
  // at the point and is refused by the comparison of end. An empty text gives an error at once.
  const auto [end, error] = std::from_chars(time.data(), time.data() + time.size(), seconds);
  const auto* recipients = fetched.Recipients.Find(RecipientsLabel);
  if (error != std::errc() || end != time.data() + time.size() || seconds < 0 || seconds > LastUnixSecond ||
      !recipients || recipients->empty())
    return {};

  std::vector<Guid> receivers;
  for (const std::string& text : *recipients) {
    const auto receiver = Guid::Parse(text);
    // One unreadable receiver rejects the notification, since a shortened list would pass for the
    // complete one.
    if (!receiver) return {};
    receivers.push_back(*receiver);
  }
  QVNotificationToSend content{TextsAs<std::string>(fetched.Headings), TextsAs<std::string>(fetched.Contents)};
  if (fetched.Data) content.Data = TextsAs<std::string>(*fetched.Data);
  if (fetched.Url) content.Url = fetched.Url;
  // The upper limit checked above keeps this product far inside 64 bits.
  content.Time = DateTime::FromUnixMilliseconds(seconds * 1000).ToLocal();
  // The ID in the answer goes before the one that was asked for, which serves only when the answer
  // has none.
  if (fetched.Id) id = fetched.Id->Id;
  // The number of receivers decides the kind, so a notification sent as a global one to a single
  // player is read back as a single one.
  if (receivers.size() == 1) return QVSinglePushNotification{content, id, receivers.front()};
  return QVGlobalPushNotification{content, id, receivers};
}

// Returns nothing for values that form no tree or do not fit the type; ReadRecords then counts the
// record among those that are over.
std::optional<QVSinglePushNotification> NotificationFromRecord(const ExchangeController::Values& values) {
  try {
    if (const auto tree = JsonFlattenizer::ToJson(values))
      return PersistenceJsonSerializer.Deserialize<QVSinglePushNotification>(*tree);
  } catch (const JsonError&) {  // anybody may leave anything there
  }
  return {};
}

}  // namespace

ExchangeIdentifier NotificationController::RecordOf(const QVSinglePushNotification& notification) const {
  // Author, receiver, name and group together are the key. Storing and deleting both build it
  // here, so a change to one part makes older records unreachable.
  return {sdk.LocalUserId(), notification.Receiver, "Notification-" + notification.Id.Text(),
          NOTIFICATIONS_EXCHANGE_GROUP};
}

push::NotificationID NotificationController::IdOnServer(Guid id) const {
  // The provider must be the one that Register uses, or the service would look for the ID
  // elsewhere.
  return {sdk.Settings().AppId(), push::NotificationProvider::OneSignal, id};
}

void NotificationController::Register(const QVNotificationToSend& content, const std::vector<Guid>& receivers,
                                      std::optional<Guid> replaced, std::function<void(Guid)> onSuccess,
                                      OnFail onFail) {
  using Text = backend::wire::Text;
  // The time is turned to UTC first because the fixed ending claims it: noon UTC ends in
  // "T12:00:00.0Z[UTC]". CollapseId names the notification that this one replaces and stays empty
  // for a new one.
  push::Notification request{.Headings = TextsAs<Text>(content.Title),
                             .Url = content.Url ? Text(*content.Url) : Text(),
                             .SendAfter = content.Time.ToUtc().Text("yyyy-MM-ddTHH:mm:ss") + ".0Z[UTC]",
                             .Data = TextsAs<Text>(content.Data),
                             .Contents = TextsAs<Text>(content.Message),
                             .Canceled = false,
                             .CollapseId = replaced};
  // This refers into the request, so it has to be filled before the request is moved away below.
  auto& recipients = request.Recipients[RecipientsLabel];
  for (const Guid& receiver : receivers) recipients.push_back(receiver.Text());

  const auto answered = [onSuccess,
                         onFail](const backend::Either<push::RegisterFailure, push::ConfirmedNotification>& answer) {
    // The answer is either the confirmed notification or one of several failures; what is neither
    // generic nor a cancellation counts as receivers who are not subscribed. No ID is passed on
    // with the generic failure, as none has been given yet.
    if (answer.IsRight()) return onSuccess(answer.GetRight().Id.Id);
    if (const auto* generic = answer.GetLeft().As<push::RegisterFailure::GenericFailure>())
      return FailWith(onFail, NotificationGenericException(generic->Value, {}));
    if (const auto* cancelled = answer.GetLeft().As<push::RegisterFailure::CancelDuringUpdate>())
      return FailWith(onFail, NotificationCancelDuringUpdateException(cancelled->Value.Reason));
    FailWith(onFail,
             NotificationUsersAreNotSubscribedException("NotificationController:: Chimer Players Are Not "
                                                        "Subscribed error! One or more players are not subscribed!"));
  };
  // The service's own refusals arrive in answered, while a call that fails as such goes to the
  // wrapped onFail.
  chimer.Register(push::NotificationProvider::OneSignal, std::move(request), answered, SafeCallback::Wrap(onFail));
}

void NotificationController::CreateNotification(const QVNotificationToSend& content, Guid receiver,
                                                std::optional<Guid> replaced, OnSingle onSuccess, OnFail onFail) {
  if (receiver.IsEmpty()) return FailWith(onFail, UserNotLoggedInException());  // the login has not reached the server
  // isOwn is settled now, before the request, because the player may have become another by the
  // time the answer arrives.
  const auto record = [=, this, isOwn = receiver == sdk.LocalUserId()](Guid id) {
    const QVSinglePushNotification made{content, id, receiver};
    const auto show = [=, this] {
      // Both the new ID and the replaced one are removed, so the list never holds the notification
      // twice. Without a replacement the empty optional equals no ID.
      const auto known = std::erase_if(notifications, [&](const auto& cached) {
        return cached.Id == id || cached.Id == replaced;  // a load may have brought the new one
      });
      // A notification for somebody else stays out of the list, unless it takes the place of one
      // that was in it.
      if (isOwn || known > 0) notifications.push_back(made);  // its receiver may be the guest who the player was
    };
    const auto recorded = [=] {
      show();
      SafeCallback::Call(onSuccess, made);
    };
    // In this case show runs again once the record is stored; the removal by ID makes the second
    // run harmless.
    if (replaced) show();  // this is the one that comes, whatever becomes of its record
    // From here on onFail tells only of the record, as the push service has already accepted the
    // notification.
    exchange.PutToExchange(RecordOf(made),
                           JsonFlattenizer::JsonToDictionary(PersistenceJsonSerializer.SerializeToJsonToken(made)),
                           recorded, onFail);
    // The key needs just the ID and the receiver, so the content is left empty. Nobody waits for
    // this deletion.
    if (replaced) exchange.DeleteExchange({RecordOf({{}, *replaced, receiver})}, {}, {});
  };
  Register(content, {receiver}, replaced, record, onFail);
}

void NotificationController::CreateGlobalNotification(const QVNotificationToSend& content,
                                                      const std::vector<Guid>& receivers,
                                                      std::function<void(const QVGlobalPushNotification&)> onSuccess,
                                                      OnFail onFail) {
  // A global notification gets no record and no place in the list; the caller has only the object
  // handed over here.
  const auto tell = [=](Guid id) { SafeCallback::Call(onSuccess, QVGlobalPushNotification{content, id, receivers}); };
  Register(content, receivers, {}, tell, onFail);
}

void NotificationController::Forget(const QVSinglePushNotification& notification, std::function<void()> onSuccess,
                                    OnFail onFail) {
  // The entry leaves the list only when the record is gone, so after a failure both are still
  // there. The ID is copied because the argument may no longer exist by then.
  const auto forgotten = [this, onSuccess, id = notification.Id] {
    std::erase_if(notifications, [&](const auto& cached) { return cached.Id == id; });
    SafeCallback::Call(onSuccess);
  };
  exchange.DeleteExchange({RecordOf(notification)}, forgotten, onFail);
}

void NotificationController::UpdateNotification(const QVNotificationUpdate& update, OnSingle onSuccess, OnFail onFail) {
  // An update is a new registration that replaces the old ID. The game must go on with the
  // notification given to onSuccess, whose ID comes from the server's answer.
  CreateNotification(update, update.Receiver, update.Id, std::move(onSuccess), std::move(onFail));
}

void NotificationController::CancelNotification(const QVSinglePushNotification& notification,
                                                std::function<void()> onSuccess, OnFail onFail) {
  const Guid id = notification.Id;
  const std::string named = "NotificationController:: Notification \"" + id.Text() + '"';
  const auto answered = [=, this](const backend::Either<push::CancelFailure, push::CanceledNotification>& answer) {
    // The record is removed only once the service has confirmed. If the notification is not found
    // or already cancelled, record and list stay untouched.
    if (answer.IsRight()) return Forget(notification, onSuccess, onFail);
    const push::CancelFailure& failure = answer.GetLeft();
    if (const auto* generic = failure.As<push::CancelFailure::GenericFailure>())
      return FailWith(onFail, NotificationGenericException(generic->Value, id));
    if (failure.As<push::CancelFailure::NotificationNotFound>())
      return FailWith(onFail, NotificationNotFoundException(named + " not found!", id));
    if (failure.As<push::CancelFailure::NotificationIsAlreadyCanceled>())
      return FailWith(onFail, NotificationIsAlreadyCanceledException(
                                  "NotificationController:: Notification is already canceled!", id));
    // Too late to cancel, so the record is cleaned up, but the caller still gets a failure: this
    // exception when the cleaning succeeds, or the exchange's own error when it does not.
    const NotificationIsAlreadySentException sent(named + " is already fired and cleared. Cleaning exchange...", id);
    Forget(
        notification, [=] { FailWith(onFail, sent); }, onFail);
  };
  chimer.Cancel(IdOnServer(id), answered, SafeCallback::Wrap(onFail));
}

// Hands over the player's records in two groups, as readable ones still to come and as the keys of
// all others. It changes nothing itself; deleting is left to the callers.
void NotificationController::ReadRecords(Guid player, std::function<void(const Records&)> onSuccess, OnFail onFail) {
  const auto loaded = [=, this](const std::vector<backend::coffer::IdentifiedExchangeValue>& values) {
    // A function and not a value, because it may run twice with different ideas of the present
    // time.
    const auto sorted = [this, values] {
      Records records;
      for (const auto& value : values) {
        if (const auto read = NotificationFromRecord(value.Values);
            read && read->Time.ToUtc() > sdk.clock.ReliableUtcTime())
          records.toCome.push_back(*read);
        else
          records.over.push_back({value.Author.Value, value.Target.Value, value.Id.Name, value.ContextId.Context});
      }
      return records;
    };
    // The first sorting may rest on a wrong clock. If the clock is an hour fast, a notification
    // due in 30 minutes seems over; the records are therefore sorted again after the server's time
    // has come. When nothing seems over, that request is saved.
    const Records seeming = sorted();
    if (seeming.over.empty()) return onSuccess(seeming);
    // They go for good.
    sdk.Get<TimeController>().GetServerTime([=](DateTime) { onSuccess(sorted()); }, SafeCallback::Wrap(onFail));
  };
  exchange.GetExchange(player, NOTIFICATIONS_EXCHANGE_GROUP, loaded, SafeCallback::Wrap(onFail));
}

void NotificationController::LoadNotifications(Guid player, QVNotifications::OnList onSuccess, OnFail onFail) {
  const auto loaded = [=, this](const Records& records) {
    const auto tell = [onSuccess, toCome = records.toCome] { SafeCallback::Call(onSuccess, toCome); };
    // Another player's records are only reported: neither the list here nor the exchange is
    // changed for them.
    if (player != sdk.LocalUserId()) return tell();
    notifications = records.toCome;
    // The caller is told after the deletion, and a deletion that fails goes to onFail although the
    // list has been replaced.
    exchange.DeleteExchange(records.over, tell, onFail);
  };
  ReadRecords(player.IsEmpty() ? sdk.LocalUserId() : player, loaded, onFail);
}

void NotificationController::InitialLoadNotifications(std::function<void()> onSuccess, std::function<void()> onFail) {
  const auto loaded = [=, this](const Records& records) {
    notifications = records.toCome;
    exchange.DeleteExchange(records.over, {}, {});  // not waited for: an older request may hold up the queue for long
    onSuccess();
  };
  // The reason is dropped, since this callback, unlike an OnFail, takes no exception.
  ReadRecords(sdk.LocalUserId(), loaded, [onFail](auto) { onFail(); });
}

void NotificationController::GetNotificationFromServer(Guid id,
                                                       std::function<void(const QVPushNotification&)> onSuccess,
                                                       OnFail onFail) {
  const std::string named = "NotificationController:: Notification \"" + id.Text() + '"';
  const auto answered = [=](const backend::Either<push::RetrieveFailure, push::Notification>& answer) {
    if (answer.IsLeft()) {
      if (const auto* generic = answer.GetLeft().As<push::RetrieveFailure::GenericFailure>())
        return FailWith(onFail, NotificationGenericException(generic->Value, id));
      // Any refusal other than the generic one is reported as not found.
      return FailWith(onFail, NotificationNotFoundException(named + " wasn't found!", id));
    }
    // An answer that arrives but cannot be turned into a notification is a failure of its own, so
    // the caller always hears something. The list in notifications plays no part in this query.
    if (const auto notification = CreatePushNotification(answer.GetRight(), id))
      return SafeCallback::Call(onSuccess, *notification);
    FailWith(onFail, NotificationException(named + " cannot be read.", id));
  };
  chimer.FetchByID(IdOnServer(id), answered, SafeCallback::Wrap(onFail));
}

}  // namespace lumora
