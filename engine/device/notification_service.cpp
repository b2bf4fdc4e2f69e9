/*
 * Keeps channels and posted notifications in memory and, given a path, in a JSON file. Whether a
 * notification is shown is not stored: it follows from comparing its fire time with the device's
 * clock at each question. Methods that alter the lists set a flag, and Save writes the whole state
 * when it finds that flag, at the latest in the destructor. The Describe methods name the fields
 * for reading and for writing alike.
 */
#include "engine/device/notification_service.h"

#include <algorithm>
#include <random>

#include "base/files.h"
#include "base/log.h"
#include "base/saved_json.h"
#include "engine/device/device.h"
#include "engine/objects/value_fields.h"

namespace lumora {
namespace {

bool IsShown(const PostedNotification& posted) {
  // Both sides are brought to UTC, so a local time compares correctly. The very moment of the fire
  // time already counts as shown.
  return posted.notification.fireTime.ToUtc() <= Device::Current().utcNow().ToUtc();
}

}  // namespace

// These names are the keys in the file; a renamed one no longer finds what was saved under the old
// name.
void SystemNotification::Describe(Fields& fields) {
  fields("title", title);
  fields("text", text);
  fields("fireTime", fireTime);
  fields("smallIcon", smallIcon);
  fields("largeIcon", largeIcon);
  fields("number", number);
  fields("autoCancel", autoCancel);
  fields("intentData", intentData);
}

void PostedNotification::Describe(Fields& fields) {
  fields("id", id);
  fields("channel", channel);
  fields("notification", notification);
}

void NotificationChannel::Describe(Fields& fields) {
  fields("id", id);
  fields("name", name);
  fields("description", description);
  fields("importance", importance);
  fields("canShowBadge", canShowBadge);
}

void KeptNotifications::Saved::Describe(Fields& fields) {
  fields("channels", channels);
  fields("notifications", notifications);
}

KeptNotifications::KeptNotifications(std::filesystem::path from) : file(std::move(from)) {
  ReadSavedJson(file, file.string() + ".broken", [this](const Json& json) {
    // Reading goes into a fresh object first, so a file that fails halfway leaves the kept lists
    // untouched.
    Saved saved;
    FieldReader reader;
    FieldTypeOf<Saved>().read(&saved, json, reader);
    kept = std::move(saved);
  });
}

KeptNotifications::~KeptNotifications() {
  // Save has cleared the flag even if the disk refused, so it is set again here for one last try.
  changed |= wasRefused;
  Save();
}

void KeptNotifications::Save() {
  // Without a path everything stays in memory.
  if (!changed || file.empty()) return;
  std::string json;
  JsonWriter out(json, true);
  FieldTypeOf<Saved>().write(&kept, out);
  changed = false;  // a disk that refuses is not asked again in each frame
  // After a refusal the next change sets the flag again, and that write contains the earlier
  // changes, too.
  wasRefused = !SaveFile(file, json);
  if (wasRefused) log::Error("Cannot write " + file.string());
}

std::optional<NotificationChannel> KeptNotifications::FindChannel(const std::string& id) {
  const auto found = std::ranges::find(kept.channels, id, &NotificationChannel::id);
  // The caller gets a copy; changing it does not change the kept channel.
  return found == kept.channels.end() ? std::nullopt : std::optional(*found);
}

void KeptNotifications::AddChannel(const NotificationChannel& channel) {
  kept.channels.push_back(channel);
  changed = true;
}

// Numbers that the game remembers must not come again, even when this file is lost.
int KeptNotifications::Post(const SystemNotification& notification, const std::string& channel) {
  std::random_device chance;
  // The range begins at 1, so no number can be mistaken for the -1 that means never shown.
  const int id = std::uniform_int_distribution(1, std::numeric_limits<int>::max())(chance);
  kept.notifications.push_back({id, channel, notification});
  DateTime& fireTime = kept.notifications.back().notification.fireTime;
  fireTime = fireTime.ToUtc();  // the moment stays when the player travels
  changed = true;
  return id;
}

template <class Fits>
void KeptNotifications::Remove(Fits fits) {
  // When nothing fits, the flag stays as it was and the file is not written again for it.
  if (std::erase_if(kept.notifications, fits) > 0) changed = true;
}

void KeptNotifications::Cancel(int id) {
  Remove([id](const PostedNotification& posted) { return posted.id == id; });
}
void KeptNotifications::CancelWaiting() {
  Remove([](const PostedNotification& posted) { return !IsShown(posted); });
}
void KeptNotifications::ClearShown(int id) {
  Remove([id](const PostedNotification& posted) { return posted.id == id && IsShown(posted); });
}
void KeptNotifications::ClearShown() {
  Remove(IsShown);
  // The number of the tapped notification lives in memory alone and is forgotten here, not when a
  // single one is cleared.
  openedBy.reset();
}

std::vector<PostedNotification> KeptNotifications::Shown() {
  std::vector<PostedNotification> shown;
  std::ranges::copy_if(kept.notifications, std::back_inserter(shown), IsShown);
  // The sort is stable: those with the same fire time stay in the order in which they were posted.
  std::ranges::stable_sort(shown, {},
                           [](const PostedNotification& posted) { return posted.notification.fireTime.ToUtc(); });
  return shown;
}

bool KeptNotifications::Tap(int id) {
  // Shown answers copies, so the tapped one can still be read whatever Cancel removes from the
  // kept list.
  const auto shown = Shown();
  const auto tapped = std::ranges::find(shown, id, &PostedNotification::id);
  if (tapped == shown.end()) return false;
  // This outlasts the notification itself, which autoCancel may take away in the next step.
  openedBy = id;
  if (tapped->notification.autoCancel) Cancel(id);
  return true;
}

}  // namespace lumora
