#pragma once
#include <optional>
#include <string>

#include "base/date_time.h"
#include "engine/objects/value_fields.h"
#include "framework/contracts/services.h"
#include "sdk/session/profile/player_profile.h"

namespace lumora {

struct LivesConfigEntity : BaseEntity {
  int MaxLives = 0, TimeToGetNextLive = 0;  // seconds
  void Describe(Fields& fields) {
    fields("max_values", MaxLives);
    fields("time_to_get_new_life", TimeToGetNextLive);
  }
};

// The one that tells the player that all lives are back.
struct AllLivesNotificationEntity {
  std::string AllLivesNotificationId;  // as the notification service named it
  DateTime NotificationTime;
  void Describe(Fields& fields) {
    fields("AllLivesNotificationId", AllLivesNotificationId);
    fields("NotificationTime", NotificationTime);
  }
};

struct LivesPlayerProfileEntity {
  int CurrentLives = 0;
  DateTime LastTimerStartedAt;  // when the next life began to come; means nothing while none is missing
  std::optional<AllLivesNotificationEntity> AllLivesNotification;
  void Describe(Fields& fields) {
    fields("CurrentLives", CurrentLives);
    fields("LastTimerStartedAt", LastTimerStartedAt);
    fields("AllLivesNotification", AllLivesNotification);
  }
};

// A new player has waited for ages, and so gets all lives at once.
struct LivesPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<LivesPlayerProfile> FullName = "Zembla.Modules.Lives.Entities.LivesPlayerProfile";
  std::optional<LivesPlayerProfileEntity> Lives = LivesPlayerProfileEntity();
  void Describe(Fields& fields) override { fields("Lives", Lives, {CofferDontSave}); }
  bool Merge(const BasePlayerProfile&) override { return false; }
};

// For lines of the log.
inline std::string KindOf(DateTime time) {
  constexpr const char* Names[] = {"Unspecified", "Utc", "Local"};
  return Names[static_cast<int>(time.GetKind())];
}

}  // namespace lumora
