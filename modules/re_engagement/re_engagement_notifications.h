#pragma once
#include <memory>
#include <vector>

#include "engine/services/container.h"
#include "framework/contracts/notifications.h"
#include "framework/contracts/services.h"
#include "framework/contracts/views.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {

struct ReEngagementNotificationConfig : LocalNotificationConfig {};
struct ReEngagementNotificationsConfig {
  std::vector<ReEngagementNotificationConfig> ReEngagementConfig;
};
// Both throw when a delay or a text is missing.
struct ReEngagementNotificationsConfigMapper : IMapper<QVConfigGroup, ReEngagementNotificationsConfig> {
  std::shared_ptr<ReEngagementNotificationsConfig> Map(const QVConfigGroup& group) override;
};
// For a node that holds a single one. Unused in this game.
struct ReEngagementConfigMapper : IMapper<QVConfigGroup, ReEngagementNotificationConfig> {
  std::shared_ptr<ReEngagementNotificationConfig> Map(const QVConfigGroup& group) override;
};

struct ReEngagementNotificationsPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<ReEngagementNotificationsPlayerProfile> FullName =
      "Zembla.Modules.LocalNotifications.ReEngagementNotifications.Entities.ReEngagementNotificationsPlayerProfile";
  std::vector<int> ScheduledNotifications;  // at the last start

  void Describe(Fields& fields) override;
  bool Merge(const BasePlayerProfile&) override { return false; }
};

// Calls back who stays away. Each start of the game puts all of it off.
class ReEngagementNotificationsManager : public IReEngagementNotificationsManager {
 public:
  void Inject(Injector& needs);
  void Initialize() override;

 private:
  void Cancel(std::vector<int>& scheduled);
  void Schedule(std::vector<int>& scheduled);

  std::shared_ptr<ILocalizationManager> localization;
  std::shared_ptr<ILocalNotificationsScheduler> notifications;
  std::shared_ptr<IRepository<ReEngagementNotificationsConfig>> configs;
  std::shared_ptr<IPlayerProfileManager> profiles;
};

}  // namespace lumora
