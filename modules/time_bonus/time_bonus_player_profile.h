#pragma once
#include <string>
#include <vector>

#include "base/date_time.h"
#include "engine/objects/value_fields.h"
#include "framework/contracts/services.h"

namespace lumora {

struct TimeBonusPlayerProfileEntity {
  std::string ConfigId;
  int CurrentClaims = 0;
  DateTime LastClaimedTime;  // or when it began again; the smallest date for one that was never claimed
  DateTime PeriodStartedTime, TimeBonusStartTime;
  int CurrentBonusIndex = 0;  // of the next reward pool

  void Describe(Fields& fields) {
    fields("ConfigId", ConfigId);
    fields("CurrentClaims", CurrentClaims);
    fields("LastClaimedTime", LastClaimedTime);
    fields("PeriodStartedTime", PeriodStartedTime);
    fields("CurrentBonusIndex", CurrentBonusIndex);
    fields("TimeBonusStartTime", TimeBonusStartTime);
  }
};

struct TimeBonusNotificationPlayerProfileEntity {
  std::string LocalId, RemoteId;  // ours, and that of the notification service
  DateTime EndDate;               // when it fires

  void Describe(Fields& fields) {
    fields("LocalId", LocalId);
    fields("RemoteId", RemoteId);
    fields("EndDate", EndDate);
  }
};

struct TimeBonusPlayerProfile : BasePlayerProfile {
  static constexpr NameOf<TimeBonusPlayerProfile> FullName = "Zembla.Modules.TimeBonus.Entities.TimeBonusPlayerProfile";
  std::vector<TimeBonusPlayerProfileEntity> TimeBonuses;
  std::vector<TimeBonusNotificationPlayerProfileEntity> TimeBonusNotifications;

  void Describe(Fields& fields) override {
    fields("TimeBonuses", TimeBonuses);
    fields("TimeBonusNotifications", TimeBonusNotifications);
  }
  // Of each bonus the copy goes on that has begun again, or else that with more claims. It waits from the last claim of
  // both.
  bool MergeKnowing(const BasePlayerProfile& other, const BasePlayerProfile& lastKnown) override;
  bool Merge(const BasePlayerProfile& other) override { return MergeKnowing(other, TimeBonusPlayerProfile()); }
};

}  // namespace lumora
