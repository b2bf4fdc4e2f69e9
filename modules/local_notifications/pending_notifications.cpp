/*
 * Converts notifications between the game's form, the system's record and the saved profile. In
 * memory they are a map by id, while the saved form is a plain list, from which the map is rebuilt
 * by each notification's own id.
 */
#include "modules/local_notifications/pending_notifications.h"

#include <stdexcept>

#include "engine/objects/value_fields.h"
#include "sdk/session/profile/player_profile.h"

namespace lumora {
namespace {

// They are saved as a list.
struct PendingField {
  using Saved = std::vector<GameNotificationBase>;
  static void Read(PendingNotifications& field, const Json& json, FieldReader& reader) {
    Saved saved;
    FieldTypeOf<Saved>().read(&saved, json, reader);
    // Cleared only after the list has been read, so an exception while reading leaves the old
    // entries in place.
    field.Clear();
    // A missing id becomes 0, and of two with the same id the later one wins. They come back as
    // the base type, even if they were saved from a derived one.
    for (const GameNotificationBase& notification : saved)
      field[notification.Id.value_or(0)] =
          std::make_shared<PendingNotification>(std::make_shared<GameNotificationBase>(notification));
  }
  static void Write(const PendingNotifications& field, JsonWriter& out) {
    Saved saved;
    for (const auto& [id, pending] : field) saved.push_back(*pending->NotificationBase);
    FieldTypeOf<Saved>().write(&saved, out);
  }
};

}  // namespace

LocalNotificationBaseAndroid::LocalNotificationBaseAndroid(std::string metadata) {
  MetaData = std::move(metadata);
  // Gives the time a value, so that Record does not throw before a real one is set.
  DeliveryTime = DateTime();
}

LocalNotificationBaseAndroid::LocalNotificationBaseAndroid(const SystemNotification& delivered, int id,
                                                           std::string channel) {
  Id = id;
  Group = std::move(channel);
  Title = delivered.title;
  Body = delivered.text;
  DeliveryTime = delivered.fireTime;
  SmallIcon = delivered.smallIcon;
  LargeIcon = delivered.largeIcon;
  // The system's -1 means no number, so the badge stays unset; Record turns an unset badge back
  // into -1.
  if (delivered.number != -1) BadgeNumber = delivered.number;
  ShouldAutoCancel = delivered.autoCancel;
  MetaData = delivered.intentData;
}

SystemNotification LocalNotificationBaseAndroid::Record() const {
  if (!DeliveryTime) throw std::invalid_argument("value");
  return {.title = Title,
          .text = Body,
          .fireTime = *DeliveryTime,
          .smallIcon = SmallIcon,
          .largeIcon = LargeIcon,
          .number = BadgeNumber.value_or(-1),
          .autoCancel = ShouldAutoCancel,
          .intentData = MetaData};
}

void LocalNotificationPlayerProfile::Describe(Fields& fields) {
  fields.Converted<PendingField>("PendingNotifications", PendingNotifications, {CofferDontSave});
  fields("AreLocalNotificationsEnabled", AreLocalNotificationsEnabled);
}

}  // namespace lumora
