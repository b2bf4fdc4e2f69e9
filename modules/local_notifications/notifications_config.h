#pragma once
#include <memory>
#include <string>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "framework/contracts/notifications.h"
#include "framework/module_frame/modules_settings.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {

inline constexpr const char* LocalNotificationsModuleContainer = "LocalNotificationsModuleContainer";
inline constexpr const char* LocalNotificationsNode = "local_notifications_module_config";

struct LocalNotificationsConfigEntityMapper : IMapper<QVConfigGroup, LocalNotificationsConfigEntity> {
  // Throws without the flow.
  std::shared_ptr<LocalNotificationsConfigEntity> Map(const QVConfigGroup& group) override;
};
using LocalNotificationsConfigs = IRepository<LocalNotificationsConfigEntity>;

// The pictures of notifications that name none.
struct LocalNotificationsSettingsConfig {
  std::string iconSmallName, iconLargeName;
  void Describe(Fields& fields) {
    fields("iconSmallName", iconSmallName);
    fields("iconLargeName", iconLargeName);
  }
};
struct LocalNotificationsSettingsInstaller final : BaseScriptableObjectInstaller {
  LocalNotificationsSettingsConfig Settings;
  void Describe(Fields& fields) override { fields("Settings", Settings); }
  void InstallBindings(Container& project) override;
};

// The node as one entity. Null when it cannot be read, which the log then tells: the game goes on.
template <class T>
std::shared_ptr<T> ReadOrLog(IRepository<T>& configs) {
  try {
    return configs.GetFromRoot();
  } catch (const std::exception& error) {
    ZemblaLogger::LogError(error);
    return nullptr;
  }
}

}  // namespace lumora
