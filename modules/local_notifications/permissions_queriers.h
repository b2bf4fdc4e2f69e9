#pragma once
#include <functional>
#include <string>

#include "framework/contracts/notifications.h"

namespace lumora {

// Asks the device's service. The system has no question of its own, so there is nothing to prepare the player for.
class LocalNotificationsAndroidPermissionsQuerier : public ILocalNotificationsPermissionsPlatformQuerier {
 public:
  using OnAnswer = std::function<void(const LocalNotificationsPermissionsQuery&)>;

  void Initialize() override {}
  Routine AskForNotificationsPermissions(OnAnswer onAnswer) override;
  bool AreLocalNotificationsAllowed() override;
  bool AreLocalNotificationsAllowedForChannel(const std::string& channel) override;
  bool CanShowPermissionsPrompt() override { return false; }
};

// For a system that shows no reminders. Unused in this game.
class LocalNotificationsDesktopPermissionsQuerier : public ILocalNotificationsPermissionsPlatformQuerier {
 public:
  using OnAnswer = std::function<void(const LocalNotificationsPermissionsQuery&)>;

  void Initialize() override {}
  Routine AskForNotificationsPermissions(OnAnswer onAnswer) override;
  bool AreLocalNotificationsAllowed() override { return false; }
  bool AreLocalNotificationsAllowedForChannel(const std::string&) override { return false; }
  bool CanShowPermissionsPrompt() override { return false; }
};

}  // namespace lumora
