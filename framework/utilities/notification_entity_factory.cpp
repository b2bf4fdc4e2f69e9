#include "framework/utilities/notification_entity_factory.h"

namespace lumora {
namespace {

template <class Notification>
NotificationEntity EntityOf(const Notification& from, std::vector<Guid> recipients) {
  return {from.Id.Text(), from.Title, from.Message, from.Data, from.Time, from.Url.value_or(""), std::move(recipients)};
}

}  // namespace

NotificationEntity NotificationEntityFactory::Create(const QVSinglePushNotification& from) {
  return EntityOf(from, {from.Receiver});
}
NotificationEntity NotificationEntityFactory::Create(const QVGlobalPushNotification& from) {
  return EntityOf(from, from.Receivers);
}
NotificationEntity NotificationEntityFactory::Create(const QVPushNotification& from) {
  return std::visit([](const auto& notification) { return EntityOf(notification, {}); }, from);
}

}  // namespace lumora
