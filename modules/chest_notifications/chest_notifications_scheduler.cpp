/*
 * Schedules and withdraws two kinds of reminders. Each unlocking chest gets up to two, one counted
 * from the moment it is ready and one in the morning, and their ids are kept in the player's
 * profile under the chest's id. A single further reminder is set when the app loses focus while a
 * chest waits to be started, and its id lives in the device's store. Every new scheduling is
 * preceded by a cancel that uses the kept ids, so losing an id would leave its notification beyond
 * reach.
 */
#include "modules/chest_notifications/chest_notifications_scheduler.h"

#include "base/text.h"
#include "base/zembla_logger.h"
#include "engine/device/device.h"
#include "engine/services/container.h"
#include "sdk/session/profile/player_profile.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

constexpr const char* BackgroundReminder = "ChestsAppBackgroundNotificationId";  // its number, in the device's store

void Complain(const std::string& what) { ZemblaLogger::LogError("[ChestsLocalNotificationSchedulerManager] " + what); }

ILocalNotificationsScheduler::Details DetailsOf(const LocalNotificationConfig& config) {
  return {LocalNotificationsLoginPromptSource::Chest, config.Group, config.IconSmall, config.IconLarge, "", 1};
}

// The first time the clock shows this second of the day; a day later when the chest is not ready by then.
DateTime MorningAfter(TimeSpan remaining, int64_t secondOfDay) {
  constexpr std::chrono::hours day{24};
  const DateTime now = Device::Current().LocalNow();
  DateTime morning = now.Date() + std::chrono::seconds(secondOfDay);
  if (morning <= now) morning = morning + day;
  // Both sides are compared in UTC because the remaining time is a real duration, which a change
  // of the local offset must not stretch or shorten.
  return morning.ToUtc() < now.ToUtc() + remaining ? morning + day : morning;
}

}  // namespace

void ChestLocalNotificationPlayerProfile::Describe(Fields& fields) {
  fields("ChestsClaimableNotifications", ChestsClaimableNotifications, {CofferDontSave});
}

void ChestsLocalNotificationSchedulerManager::Inject(Injector& needs) {
  needs(chests);
  needs(localization);
  needs(notifications);
  needs(profiles);
  needs(configs);
}

// Clears the background reminder left by an earlier run, then brings the chests' reminders up to
// date. The handler captures this, so the subscription must not outlive the scheduler.
void ChestsLocalNotificationSchedulerManager::Initialize() {
  focusChanges = QVApi::FocusChanged().On([this](bool hasFocus) {
    // Runs on gaining and on losing focus: a returning player no longer needs the reminder, and a
    // leaving one must not get a second beside the old.
    CancelBackgroundReminder();
    if (!hasFocus) RemindInBackground();
  });
  CancelBackgroundReminder();
  ScheduleForAllChests();
}

// Replaces a missing config by one whose entries are all null, so callers only need to check the
// entry they want.
std::shared_ptr<ChestNotificationsConfig> ChestsLocalNotificationSchedulerManager::Configs() {
  const auto found = configs->GetFromRoot();
  return found ? found : std::make_shared<ChestNotificationsConfig>();
}

// --- chests that unlock

void ChestsLocalNotificationSchedulerManager::ScheduleForAllChests() {
  // One may have been opened on another device.
  for (const auto& [chest, scheduled] : ScheduledByChest(Scheduled()))
    if (const Guid id = Guid::Parse(chest).value_or(Guid()); !chests->GetChestState(id)) Cancel(id);
  // Only chests in the middle of unlocking have a time to count from; empty slots and other states
  // are passed over.
  for (int slot = 0; slot < chests->SlotsCount(); ++slot)
    if (const auto chest = chests->GetChestState(slot); chest && chest->State() == ChestStateEnum::Unlocking)
      Reschedule(chest->Id());
}

// Returns the map inside the profile itself, so edits land there directly. Cancel removes entries
// from it, which is why ScheduleForAllChests walks a copy.
ChestsLocalNotificationSchedulerManager::ScheduledByChest& ChestsLocalNotificationSchedulerManager::Scheduled() {
  return profiles->GetOrEmpty<ChestLocalNotificationPlayerProfile>()->ChestsClaimableNotifications;
}

void ChestsLocalNotificationSchedulerManager::Reschedule(const Guid& id) {
  const auto chest = chests->GetChestState(id);
  if (!chest) return Complain("Can't get chest with Id " + id.Text());
  // Must come before the reference below is taken: it removes the chest's entry, and the reference
  // would be left dangling. The lookup then creates an empty list for the new ids.
  Cancel(id);
  std::vector<int>& scheduled = Scheduled()[id.Text()];

  const auto config = Configs();
  // Read once, so that both reminders are reckoned from the same remaining time.
  const TimeSpan remaining = chest->RemainTime();
  if (config->Claimable) {
    // The offset is added to the wait: 3 hours remaining and an offset of 60 set the delivery
    // 10860 seconds from now, in local time.
    const std::chrono::seconds offset(config->Claimable->Seconds);
    scheduled.push_back(Schedule(*config->Claimable, *chest, Device::Current().LocalTimeIn(remaining + offset)));
  } else {
    Complain("chestsClaimableNotificationConfig is null, can't schedule notification");
  }
  if (config->ClaimableMorning) {
    const DateTime morning = MorningAfter(remaining, config->ClaimableMorning->Seconds);
    scheduled.push_back(Schedule(*config->ClaimableMorning, *chest, morning));
  } else {
    Complain("chestsClaimableMorningNotificationConfig is null, can't schedule notification");
  }
}

// Title, body and chest name are translated first and the name is put in afterwards, so a
// translation has to keep "{0}" where the name belongs.
int ChestsLocalNotificationSchedulerManager::Schedule(const LocalNotificationConfig& config, IChestState& chest,
                                                      DateTime delivery) {
  const std::string name = localization->GetTranslation(chest.ChestId().Name);
  return notifications->ScheduleNotification(localization->GetTranslation(config.Title),
                                             Replace(localization->GetTranslation(config.Body), "{0}", name), delivery,
                                             DetailsOf(config));
}

// Does nothing for a chest without an entry, so Reschedule can call it for a first scheduling too.
// The pointer leads into the map, so the entry may only be removed after the loop.
void ChestsLocalNotificationSchedulerManager::Cancel(const Guid& chest) {
  const std::vector<int>* const scheduled = Scheduled().Find(chest.Text());
  if (!scheduled) return;
  for (const int id : *scheduled) notifications->CancelScheduledNotification(id);
  Scheduled().Remove(chest.Text());  // or else the profile would grow with each chest
}

// --- while the player is away

bool ChestsLocalNotificationSchedulerManager::IsAnyWaiting() {
  for (int slot = 0; slot < chests->SlotsCount(); ++slot)
    if (const auto chest = chests->GetChestState(slot); chest && chest->State() == ChestStateEnum::Available)
      return true;
  return false;
}

// Relies on the focus handler having cancelled the previous reminder, since the store has room for
// one id only. The delay is passed as seconds from now, not as a date.
void ChestsLocalNotificationSchedulerManager::RemindInBackground() {
  if (!IsAnyWaiting()) return;
  const auto config = Configs()->AppBackground;
  if (!config) return Complain("chestsAppBackgroundNotificationConfig is null, can't schedule notification");
  KeyValueStore& store = *Device::Current().store;
  store.SetInt(BackgroundReminder, notifications->ScheduleNotification(localization->GetTranslation(config->Title),
                                                                       localization->GetTranslation(config->Body),
                                                                       config->Seconds, DetailsOf(*config)));
  // Written out at once, because an app in the background may be ended without another chance to
  // save, and the id is needed to cancel the reminder at the next start.
  store.Save();
  profiles->Save();
}

void ChestsLocalNotificationSchedulerManager::CancelBackgroundReminder() {
  KeyValueStore& store = *Device::Current().store;
  // -1 stands for no reminder, both when nothing was ever stored and after a cancel, so a repeated
  // call returns early without touching the notifications or the profile.
  const auto id = static_cast<int>(store.GetInt(BackgroundReminder, -1));
  if (id < 0) return;
  notifications->CancelScheduledNotification(id);
  store.SetInt(BackgroundReminder, -1);
  profiles->Save();
}

}  // namespace lumora
