#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "engine/services/container.h"
#include "framework/utilities/notification_entity_factory.h"

namespace lumora {

// All updaters that other modules have bound, for their own kinds of notification.
class NotificationUpdaterFactory {
 public:
  void Inject(Injector& needs) { needs.All(NotificationUpdaters); }
  // The first that takes the notification, or null.
  std::shared_ptr<INotificationUpdater> GetUpdater(const NotificationEntity& notification) const;

  std::vector<std::shared_ptr<INotificationUpdater>> NotificationUpdaters;
};

// Notifications for players, which the backend delivers when their time has come. The SDK keeps the list of the
// player's own; only these can be changed and cancelled.
class NotificationManager : public INotificationManager {
 public:
  using List = std::vector<NotificationEntity>;

  void Inject(Injector& needs);

  bool IsSubscriptionEnabled() override;
  // For the player when it names no recipient.
  void CreateNotification(const NotificationEntity& notification, OnSuccess<NotificationEntity> success,
                          OnFailure failure) override;
  void CancelNotification(const std::string& id, Callback success, OnFailure failure) override;
  void CancelNotification(const NotificationEntity& notification, Callback success, OnFailure failure) override;
  List GetNotifications() override;
  void RetrieveFromServer(OnSuccess<List> success, OnFailure failure) override;
  void RetrieveFromServer(const Guid& playerId, OnSuccess<List> success, OnFailure failure) override;
  void UpdateNotification(const NotificationEntity& notification, OnSuccess<NotificationEntity> success,
                          OnFailure failure) override;

 private:
  using Listed = std::vector<QVSinglePushNotification>;

  List Entities(const Listed& notifications) const;
  template <class Made>
  std::function<void(const Made&)> Delivering(OnSuccess<NotificationEntity> success) const;
  void Send(const NotificationEntity& notification, const Guid& recipient, OnSuccess<NotificationEntity> success,
            OnFailure failure) const;
  void Change(const Listed& listed, const NotificationEntity& notification, OnSuccess<NotificationEntity> success,
              OnFailure failure) const;
  List UpdateNotificationWithUpdater(const Listed& listed, const NotificationEntity& notification,
                                     INotificationUpdater& updater) const;

  std::shared_ptr<INotificationEntityFactory> entities;
  std::shared_ptr<NotificationUpdaterFactory> updaters;
};

}  // namespace lumora
