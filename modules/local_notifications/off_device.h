/*
 * Offers two replacements that need no system service. The scheduler fills notifications in the
 * same way as the real one, gives them an id of its own and keeps them in the profile, with no
 * permission check and no post. It does not watch focus or fire login signals, so delivered
 * entries stay until someone asks for their removal. The permissions handler returns the values
 * set in its fields.
 */
#pragma once
#include <memory>
#include <random>
#include <stdexcept>
#include <string>

#include "base/zembla_logger.h"
#include "engine/device/device.h"
#include "framework/contracts/services.h"
#include "modules/local_notifications/notifications_scheduler.h"

// Stand-ins for a game that runs where there is no service of notifications, such as a test.
namespace lumora {

// Only remembers, in the profile, what would be shown.
class FakeLocalNotificationScheduler : public ILocalNotificationsScheduler {
 public:
  explicit FakeLocalNotificationScheduler(std::shared_ptr<IPlayerProfileManager> profiles,
                                          LocalNotificationsSettingsConfig settings = {})
      : profiles(std::move(profiles)), settings(std::move(settings)) {}

  // Throws for any notification, even null; the overloads with a title are the ones that work
  // here.
  int ScheduleNotification(const Notification&) override { NotImplemented(); }
  int ScheduleNotification(const std::string& title, const std::string& body, int64_t seconds,
                           const Details& details) override {
    return ScheduleNotification(title, body, TimeSpan(std::chrono::seconds(seconds)), details);
  }
  int ScheduleNotification(const std::string& title, const std::string& body, TimeSpan remaining,
                           const Details& details) override {
    // Uses the device's clock, so a device has to be set up even here.
    return ScheduleNotification(title, body, Device::Current().LocalTimeIn(remaining), details);
  }
  int ScheduleNotification(const std::string& title, const std::string& body, DateTime delivery,
                           const Details& details) override {
    const auto notification = std::make_shared<GameNotificationBase>();
    Fill(*notification, title, body, delivery, details, settings);
    // The range starts at 0 because a negative id means failure. A number drawn twice would
    // replace the earlier entry, which is very unlikely with so wide a range.
    const int id = std::uniform_int_distribution(0, std::numeric_limits<int>::max() - 1)(chance);
    notification->Id = id;
    Pending()[id] = std::make_shared<PendingNotification>(notification);
    profiles->Save();
    return id;
  }
  void CancelScheduledNotification(int id) override {
    Pending().Remove(id);
    profiles->Save();
  }
  void CancelAllScheduledNotifications() override {
    Pending().Clear();
    profiles->Save();
  }
  // Nothing is on a screen here, so taking back a shown one and cancelling a waiting one come to
  // the same.
  void RemoveDeliveredNotification(int id) override { CancelScheduledNotification(id); }
  void RemoveAllDeliveredNotifications() override {
    ForgetDelivered(Pending());
    profiles->Save();
  }
  PendingNotifications GetPendingNotifications() override { return Pending(); }
  int GetClickedNotification() override { NotImplemented(); }
  // Throws, so code that starts its scheduler cannot be run with this one.
  void Initialize() override { NotImplemented(); }

 private:
  // Being noreturn, it lets the functions above that promise an int end without a return
  // statement.
  [[noreturn]] static void NotImplemented() {
    throw std::logic_error("[FakeLocalNotificationScheduler] not implemented");
  }
  PendingNotifications& Pending() {
    return profiles->GetOrEmpty<LocalNotificationPlayerProfile>()->PendingNotifications;
  }

  std::shared_ptr<IPlayerProfileManager> profiles;
  LocalNotificationsSettingsConfig settings;
  // Seeded anew for each object, so ids differ from run to run and a test cannot expect fixed
  // ones.
  std::mt19937 chance{std::random_device()()};
};

// Answers what it is told to. Unused in this game.
struct FakeLocalNotificationsPermissionsHandler : ILocalNotificationsPermissionsHandler {
  using Status = LocalNotificationsSoftPromptDisplayStatus;
  // Independent of Allowed and Enabled below: by default scheduling is permitted although both of
  // those are false.
  bool CanScheduleNotificationsOverride = true, CanScheduleNotificationForChannelOverride = true;
  Status LocalNotificationsSoftPromptDisplayStatusOverride = Status::OSPromptNotAllowed;
  bool Allowed = false, Enabled = false;

  bool LocalNotificationsAllowed() override { return Allowed; }
  bool LocalNotificationsEnabled() override { return Enabled; }
  // Changes what LocalNotificationsEnabled returns and nothing else; no pending notification is
  // cancelled.
  void SetLocalNotificationsEnabled(bool enabled) override { Enabled = enabled; }
  void Initialize() override {}
  bool CanScheduleNotifications() override { return CanScheduleNotificationsOverride; }
  bool CanScheduleNotificationForChannel(const std::string&) override {
    return CanScheduleNotificationForChannelOverride;
  }
  Status CanShowSoftPrompt() override { return LocalNotificationsSoftPromptDisplayStatusOverride; }
  // Runs the callback within the call and leaves Allowed as it was.
  void AskOSForLocalNotificationsPermissions(Callback onComplete) override { Call(onComplete); }
};

}  // namespace lumora
