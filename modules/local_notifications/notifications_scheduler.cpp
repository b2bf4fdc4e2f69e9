/*
 * Posts notifications to the device and keeps a matching entry for each in the player's profile.
 * The overloads narrow down to one path: seconds become a time span, the span a delivery time, and
 * that a filled notification for ScheduleNative, which checks, posts and records it. On the start
 * and on each return of focus the profile is read to find out what brought the player back, a
 * login signal is fired, and delivered entries are dropped. The entries are the link between an id
 * from the system and its source, so they have to outlive the reading.
 */
#include "modules/local_notifications/notifications_scheduler.h"

#include "base/zembla_logger.h"
#include "engine/device/device.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

constexpr int DefaultImportance = 3;  // as the system has it

// Looked up at each use, so a service that is replaced on the device takes effect at once.
NotificationService& SystemNotifications() { return *Device::Current().notifications; }

// One that is there already stays as it is: the player may have changed it.
void ProvideChannel(const std::string& id) {
  if (SystemNotifications().FindChannel(id)) return;
  SystemNotifications().AddChannel({.id = id,
                                    .name = id,
                                    .description = "Generic notifications",
                                    .importance = DefaultImportance,
                                    .canShowBadge = true});
}

// How long ago it was delivered; below zero while it waits, and nothing without a time.
std::optional<TimeSpan> AgeOf(const GameNotificationBase& notification) {
  if (!notification.DeliveryTime) return std::nullopt;
  return Device::Current().utcNow().ToUtc() - notification.DeliveryTime->ToUtc();
}

}  // namespace

// An empty text counts as left out. Body, badge, metadata and source are taken as they come, even
// when empty.
void Fill(GameNotificationBase& notification, const std::string& title, const std::string& body, DateTime delivery,
          const ILocalNotificationsScheduler::Details& details, const LocalNotificationsSettingsConfig& settings) {
  const auto orElse = [](const std::string& text, const std::string& other) { return text.empty() ? other : text; };
  notification.Title = orElse(title, Device::Current().productName);
  notification.Body = body;
  notification.Group = orElse(details.Channel, LocalNotificationsScheduler::DefaultChannelId);
  notification.DeliveryTime = delivery;
  notification.SmallIcon = orElse(details.SmallIcon, settings.iconSmallName);
  notification.LargeIcon = orElse(details.LargeIcon, settings.iconLargeName);
  notification.BadgeNumber = details.BadgeNumber;
  notification.MetaData = details.MetaData;
  notification.LocalNotificationsLoginPromptSource = details.Source;
}

void ForgetDelivered(PendingNotifications& pending) {
  PendingNotifications left;
  // Keeps what is still to come. An age of exactly zero counts as delivered, and an entry without
  // a delivery time is dropped as well.
  for (const auto& [id, notification] : pending)
    if (const auto age = AgeOf(*notification->NotificationBase); age && *age < TimeSpan()) left[id] = notification;
  pending = std::move(left);
}

void LocalNotificationsScheduler::Complain(const std::string& what) {
  ZemblaLogger::LogError("[LocalNotificationsScheduler] " + what);
}

void LocalNotificationsScheduler::Inject(Injector& needs) {
  needs(signalBus);
  needs(configs);
  needs(settings);
  needs(coordinator);
  needs(permissions);
  needs(profiles);
}

// A reference into the profile, so changes land there directly, but they need a Save to last.
PendingNotifications& LocalNotificationsScheduler::Pending() {
  return profiles->GetOrEmpty<LocalNotificationPlayerProfile>()->PendingNotifications;
}

// --- coming back

void LocalNotificationsScheduler::Initialize() {
  focusChanges = QVApi::FocusChanged().On([this](bool hasFocus) {
    if (hasFocus) WelcomeBack();
  });
  // The start counts as a return too, since a tap may have launched the game before the
  // subscription existed.
  WelcomeBack();
}

void LocalNotificationsScheduler::WelcomeBack() {
  // Has to come first: the sweep on the next line removes the very entries from which the cause is
  // read.
  ProcessClickedNotification();
  RemoveAllDeliveredNotifications();
}

int LocalNotificationsScheduler::GetClickedNotification() { return SystemNotifications().OpenedBy().value_or(-1); }

void LocalNotificationsScheduler::ProcessClickedNotification() {
  const int clicked = GetClickedNotification();
  std::shared_ptr<GameNotificationBase> cause;
  // Zero is a valid id; -1 stands for no tap.
  if (clicked >= 0) {
    const auto* pending = Pending().Find(clicked);
    // Leaves without a signal, but the sweep in WelcomeBack still follows.
    if (!pending)
      return Complain("Pending notification list, doesn't contain notification with id " + std::to_string(clicked));
    cause = (*pending)->NotificationBase;
  } else {
    cause = TryGetRecentNotificationFired();
  }
  if (!cause) return;
  signalBus->Fire(LocalNotificationLoginSignal{
      clicked >= 0 ? LocalNotificationsLoginType::TappedNotification
                   : LocalNotificationsLoginType::EnteredWithinConfiguredTimeFromNotification,
      cause->LocalNotificationsLoginPromptSource});
}

// The oldest of those that the player has seen just now.
std::shared_ptr<GameNotificationBase> LocalNotificationsScheduler::TryGetRecentNotificationFired() {
  const auto config = ReadOrLog(*configs);
  if (!config) return nullptr;
  std::shared_ptr<GameNotificationBase> oldest;
  TimeSpan itsAge{};
  for (const auto& [id, pending] : Pending()) {
    const TimeSpan age = AgeOf(*pending->NotificationBase).value_or(TimeSpan());
    // Starting from zero, this skips those that wait, those due at this very moment and those
    // without a time. With a limit of 5 and ages of 1, 5 and 6 minutes, the one of 5 is chosen; at
    // equal ages the first one found stays.
    if (age <= itsAge || age > std::chrono::minutes(config->NotificationLoginTimeLimitInMinutes)) continue;
    oldest = pending->NotificationBase;
    itsAge = age;
  }
  return oldest;
}

// --- scheduling

int LocalNotificationsScheduler::ScheduleNotification(const Notification& notification) {
  // The comma logs first and then makes -1 the result.
  if (!notification) return Complain("gameNotificationBase is null"), -1;
  const auto native = std::dynamic_pointer_cast<LocalNotificationBaseAndroid>(notification);
  if (native) return ScheduleNative(native);
  Complain("Notification provided to ScheduleNotification isn't typeof LocalNotificationBaseAndroid.");
  return -1;
}

int LocalNotificationsScheduler::ScheduleNotification(const std::string& title, const std::string& body,
                                                      int64_t seconds, const Details& details) {
  return ScheduleNotification(title, body, TimeSpan(std::chrono::seconds(seconds)), details);
}

int LocalNotificationsScheduler::ScheduleNotification(const std::string& title, const std::string& body,
                                                      TimeSpan remaining, const Details& details) {
  // The delay is fixed to a point in time here, so later steps deal with a delivery time alone.
  return ScheduleNotification(title, body, Device::Current().LocalTimeIn(remaining), details);
}

int LocalNotificationsScheduler::ScheduleNotification(const std::string& title, const std::string& body,
                                                      DateTime delivery, const Details& details) {
  const auto notification = std::make_shared<LocalNotificationBaseAndroid>();
  Fill(*notification, title, body, delivery, details, *settings);
  return ScheduleNative(notification);
}

// The order matters: the channel has to exist before the permissions are asked about it and before
// the post. A refusal gives -1 without a log entry, and the profile is touched only once the
// system has given an id. A notification without a delivery time makes Record throw, which also
// happens before anything is stored.
int LocalNotificationsScheduler::ScheduleNative(const std::shared_ptr<LocalNotificationBaseAndroid>& notification) {
  if (!permissions->CanScheduleNotifications() || !coordinator->CanScheduleNotification()) return -1;
  const std::string& channel = notification->Group;
  if (channel.empty()) Complain("Channel Id is null or empty");
  ProvideChannel(channel);
  if (!permissions->CanScheduleNotificationForChannel(channel)) return -1;
  const int id = SystemNotifications().Post(notification->Record(), channel);
  if (id < 0) return -1;
  notification->Id = id;
  // Marked before it goes into the profile, so the saved entry already says that it is scheduled.
  notification->OnScheduled();
  Pending()[id] = std::make_shared<PendingNotification>(notification);
  profiles->Save();
  return id;
}

// --- taking back

void LocalNotificationsScheduler::Forget(int id) {
  // Saved at once, so that the entry does not come back with the next load.
  Pending().Remove(id);
  profiles->Save();
}

void LocalNotificationsScheduler::CancelScheduledNotification(int id) {
  SystemNotifications().Cancel(id);
  Forget(id);
}

void LocalNotificationsScheduler::CancelAllScheduledNotifications() {
  // Covers those the system has not shown yet, whereas the list in the profile is emptied as a
  // whole.
  SystemNotifications().CancelWaiting();
  Pending().Clear();
  profiles->Save();
}

void LocalNotificationsScheduler::RemoveDeliveredNotification(int id) {
  SystemNotifications().ClearShown(id);
  Forget(id);
}

void LocalNotificationsScheduler::RemoveAllDeliveredNotifications() {
  SystemNotifications().ClearShown();
  // Works on the profile's own list, so those still waiting stay there under their ids.
  ForgetDelivered(Pending());
  profiles->Save();
}

}  // namespace lumora
