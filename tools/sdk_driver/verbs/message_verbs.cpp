/*
 * Covers two ways of leaving something for later: values put into the exchange for another player,
 * and notifications that the server sends at a given time. Exchange values are addressed by
 * author, recipient, group and key. Notifications are addressed by their English title, looked up
 * in the cached list, before they are changed or cancelled. Nearly everything here ends in a
 * server call, so answers and errors arrive through the order's callbacks.
 */
#include <stdexcept>

#include "sdk/session/exchange/exchange_controller.h"
#include "sdk/session/notifications/qv_notifications.h"
#include "tools/sdk_driver/driver.h"
#include "tools/sdk_driver/verb.h"

namespace lumora::driver {
namespace {

// It has no facade.
ExchangeController& ExchangeOf(const Order& order) { return order.driver.sdk.Get<ExchangeController>(); }

// Each value reads as key=text and its author's id. An entry that lacks the field "value", the one
// that "put" writes, is still listed, with nothing after the equals sign.
std::string ValuesText(const std::vector<backend::coffer::IdentifiedExchangeValue>& values) {
  return Listed(values, [](const auto& one) {
    const auto* text = one.Values.Find("value");
    return one.Id.Name + '=' + (text ? text->c_str() : "") + " from " + one.Author.Value.Text();
  });
}

// Titles are kept by language and only the English one is used here, for listing as well as for
// finding. A notification without one has an empty title.
std::string TitleOf(const QVSinglePushNotification& notification) {
  const std::string* english = notification.Title.Find("en");
  return english ? *english : "";
}

std::string TitlesText(const std::vector<QVSinglePushNotification>& all) { return Listed(all, TitleOf); }

// Searches the cached list and asks no server. If two share a title, the first in the list is
// taken.
QVSinglePushNotification NotificationTitled(const std::string& title) {
  for (const auto& notification : QVNotifications::GetCachedNotificationList())
    if (TitleOf(notification) == title) return notification;
  throw std::invalid_argument('"' + title + "\" is the title of no notification");
}

void Notify(Order& order) {
  QVNotificationToSend notification;
  // The title is a single word and the time the next one; everything from the third word on is the
  // message, spaces included.
  notification.SetTitle(order[0]).SetDate(order.Time(1)).SetMessage(order.From(2));
  QVNotifications::CreateNotification(notification, order.Done(), order.Failed());
}

void Retitle(Order& order) {
  // The update is made from the notification that was found, so it refers to that one and only the
  // title is set anew.
  QVNotificationUpdate update = NotificationTitled(order[0]);
  update.SetTitle(order[1]);
  QVNotifications::UpdateNotification(update, order.Done(), order.Failed());
}

}  // namespace

Verbs MessageVerbs() {
  return {
      {"put PLAYER GROUP KEY VALUE", "leaves a value for another player",
       [](Order& order) {
         // The braces hold the author, the recipient, the key and then the group, though the
         // player types the group before the key. Swapping the last two would file the value where
         // "values GROUP" does not find it.
         ExchangeOf(order).PutToExchange({QVApi::UserId(), order.Id(0), order[2], order[1]}, {{"value", order[3]}},
                                         order.Done(), order.Failed());
       }},
      {"values GROUP", "those that were left for this one",
       [](Order& order) {
         ExchangeOf(order).GetExchange(QVApi::UserId(), order[0], order.Telling(ValuesText), order.Failed());
       }},
      {"delete AUTHOR GROUP KEY", "one of them",
       [](Order& order) {
         // The same four parts as in "put", seen from the other side: the typed player is now the
         // author and this one the recipient.
         ExchangeOf(order).DeleteExchange({{order.Id(0), QVApi::UserId(), order[2], order[1]}}, order.Done(),
                                          order.Failed());
       }},
      {"notify TITLE TIME MESSAGE...", "has the server send the player a notification then", Notify},
      {"notifications", "asks the server for those still to come",
       [](Order& order) { QVNotifications::GetNotificationList(order.Telling(TitlesText), order.Failed()); }},
      {"retitle TITLE TITLE", "changes one", Retitle},
      {"cancel-notification TITLE", "it is not sent",
       [](Order& order) {
         QVNotifications::CancelNotification(NotificationTitled(order[0]), order.Done(), order.Failed());
       }},
  };
}

}  // namespace lumora::driver
