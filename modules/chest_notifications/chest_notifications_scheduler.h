#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/event.h"
#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "framework/contracts/views.h"
#include "modules/chest_notifications/chest_notifications_config.h"

namespace lumora {

struct ChestLocalNotificationPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<ChestLocalNotificationPlayerProfile> FullName =
      "Zembla.Modules.Chests.ChestLocalNotifications.Entities.ChestLocalNotificationPlayerProfile";
  OrderedMap<std::string, std::vector<int>> ChestsClaimableNotifications;  // by the chests' ids

  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile&) override { return false; }
};

// Has the device remind the player of chests: twice of one that can be opened, and of one that waits to be started
// while the player is away.
class ChestsLocalNotificationSchedulerManager : public IChestsLocalNotificationSchedulerManager {
 public:
  void Inject(Injector& needs);
  void Initialize() override;

  void ScheduleForAllChests();
  void Reschedule(const Guid& chest);
  void Cancel(const Guid& chest);

 private:
  using ScheduledByChest = OrderedMap<std::string, std::vector<int>>;
  std::shared_ptr<ChestNotificationsConfig> Configs();
  ScheduledByChest& Scheduled();
  int Schedule(const LocalNotificationConfig& config, IChestState& chest, DateTime delivery);
  void RemindInBackground();
  void CancelBackgroundReminder();
  bool IsAnyWaiting();

  std::shared_ptr<IChestsManager> chests;
  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<ILocalNotificationsScheduler> notifications;
  std::shared_ptr<IPlayerProfileManager> profiles;
  std::shared_ptr<IRepository<ChestNotificationsConfig>> configs;
  Subscription focusChanges;
};

}  // namespace lumora
