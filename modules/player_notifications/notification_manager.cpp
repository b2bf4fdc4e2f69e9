#include "modules/player_notifications/notification_manager.h"

#include <algorithm>

#include "framework/utilities/failures.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

void MapToSDKNotification(const NotificationEntity& from, QVNotificationToSend& to) {
  to.Title = from.Title;
  to.Message = from.Message;
  to.Data = from.Data;
  to.Time = from.Time;
  to.Url = from.Url.empty() ? std::nullopt : std::optional(from.Url);
}

// Null, and a failure, when it is not in the list.
const QVSinglePushNotification* FindNotification(const std::vector<QVSinglePushNotification>& listed,
                                                 const std::string& id, const OnFailure& failure) {
  const auto found = std::ranges::find(listed, id, [](const auto& notification) { return notification.Id.Text(); });
  if (found != listed.end()) return &*found;
  Call(failure, NotificationNotFoundException("Cant find notification with id " + id + " in cach."));
  return nullptr;
}

}  // namespace

std::shared_ptr<INotificationUpdater> NotificationUpdaterFactory::GetUpdater(
    const NotificationEntity& notification) const {
  for (const auto& updater : NotificationUpdaters)
    if (updater->IsAvailable(notification)) return updater;
  return nullptr;
}

void NotificationManager::Inject(Injector& needs) {
  needs(entities);
  needs(updaters);
}

bool NotificationManager::IsSubscriptionEnabled() { return QVNotifications::IsSubscribed(); }

NotificationManager::List NotificationManager::Entities(const Listed& notifications) const {
  List list;
  for (const auto& notification : notifications) list.push_back(entities->Create(notification));
  return list;
}

template <class Made>
std::function<void(const Made&)> NotificationManager::Delivering(OnSuccess<NotificationEntity> success) const {
  return
      [entities = entities, success = std::move(success)](const Made& made) { Call(success, entities->Create(made)); };
}

// --- creating

void NotificationManager::CreateNotification(const NotificationEntity& notification,
                                             OnSuccess<NotificationEntity> success, OnFailure failure) {
  const std::vector<Guid>& recipients = notification.RecipientUserIds;
  if (recipients.size() > 1) {
    QVNotificationToSend content;
    MapToSDKNotification(notification, content);
    return QVNotifications::CreateGlobalNotification(content, recipients, Delivering<QVGlobalPushNotification>(success),
                                                     Telling(failure));
  }
  const Guid recipient = recipients.empty() ? QVApi::UserId() : recipients.front();
  const auto updater = updaters->GetUpdater(notification);
  if (!updater) return Send(notification, recipient, success, failure);
  const auto merge = [=, self = *this](const Listed& listed) {
    const List updated = self.UpdateNotificationWithUpdater(listed, notification, *updater);
    if (updated.empty()) return self.Send(notification, recipient, success, failure);
    self.Change(listed, updated.front(), success, failure);
  };
  QVNotifications::GetNotificationList(recipient, merge, Telling(failure));
}

void NotificationManager::Send(const NotificationEntity& notification, const Guid& recipient,
                               OnSuccess<NotificationEntity> success, OnFailure failure) const {
  QVNotificationToSend content;
  MapToSDKNotification(notification, content);
  QVNotifications::CreateNotification(content, recipient, Delivering<QVSinglePushNotification>(success),
                                      Telling(failure));
}

NotificationManager::List NotificationManager::UpdateNotificationWithUpdater(const Listed& listed,
                                                                             const NotificationEntity& notification,
                                                                             INotificationUpdater& updater) const {
  List updated;
  for (const NotificationEntity& known : Entities(listed)) {
    if (!updater.IsAvailable(known)) continue;
    NotificationEntity merged = updater.UpdateNotifications(known, notification);
    if (!merged.Id.empty()) updated.push_back(std::move(merged));
  }
  return updated;
}

// --- changing and cancelling

void NotificationManager::UpdateNotification(const NotificationEntity& notification,
                                             OnSuccess<NotificationEntity> success, OnFailure failure) {
  Change(QVNotifications::GetCachedNotificationList(), notification, std::move(success), std::move(failure));
}

void NotificationManager::Change(const Listed& listed, const NotificationEntity& notification,
                                 OnSuccess<NotificationEntity> success, OnFailure failure) const {
  const auto* found = FindNotification(listed, notification.Id, failure);
  if (!found) return;
  QVNotificationUpdate update = *found;
  MapToSDKNotification(notification, update);
  QVNotifications::UpdateNotification(update, Delivering<QVSinglePushNotification>(success), Telling(failure));
}

void NotificationManager::CancelNotification(const std::string& id, Callback success, OnFailure failure) {
  const Listed listed = QVNotifications::GetCachedNotificationList();
  if (const auto* found = FindNotification(listed, id, failure))
    QVNotifications::CancelNotification(*found, std::move(success), Telling(failure));
}

void NotificationManager::CancelNotification(const NotificationEntity& notification, Callback success,
                                             OnFailure failure) {
  CancelNotification(notification.Id, std::move(success), std::move(failure));
}

// --- listing

NotificationManager::List NotificationManager::GetNotifications() {
  return Entities(QVNotifications::GetCachedNotificationList());
}

void NotificationManager::RetrieveFromServer(OnSuccess<List> success, OnFailure failure) {
  RetrieveFromServer(QVApi::UserId(), std::move(success), std::move(failure));
}

void NotificationManager::RetrieveFromServer(const Guid& playerId, OnSuccess<List> success, OnFailure failure) {
  const auto tell = [success = std::move(success), self = *this](const Listed& listed) {
    Call(success, self.Entities(listed));
  };
  QVNotifications::GetNotificationList(playerId, tell, Telling(failure));
}

}  // namespace lumora
