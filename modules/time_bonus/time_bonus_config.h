#pragma once
#include <optional>
#include <string>
#include <vector>

#include "base/date_time.h"
#include "framework/contracts/inventory.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {

enum class TimeBonusType { None, Random, Sequential };
template <>
inline constexpr std::string_view EnumNames<TimeBonusType>[] = {"None", "Random", "Sequential"};

// When a bonus begins again with its first reward. FinalBonus holds as soon as the last one is next, which is never
// paid.
enum class TimeBonusResetCondition { None, ClaimMissed, FinalBonus, NextBonusPeriod };
template <>
inline constexpr std::string_view EnumNames<TimeBonusResetCondition>[] = {"None", "ClaimMissed", "FinalBonus",
                                                                          "NextBonusPeriod"};

// When the next reward can be claimed; 0 switches a rule off.
struct CooldownConfigEntity {
  double Time = 0;                  // minutes since the last claim
  double StartNextBonusPeriod = 0;  // hours since the period's start
};

// The own looks of a bonus: names of its popup, its icon and the list of popups that has the former.
struct TimeBonusBundleConfig {
  std::string PopupAssetConfig, IconAssetConfig, PopupsConfigInstaller;
};

// A reward that can be claimed again and again: "time_bonus_config_module_config" has a group for each.
struct TimeBonusConfigEntity : BaseTimeBonusConfigEntity {
  std::string Id;
  TimeSpan StartTime;            // of the day, in UTC: before it nothing can be claimed, and periods begin then
  double BonusPeriodLength = 0;  // hours of a Random bonus
  lumora::CooldownConfigEntity CooldownConfigEntity;
  int MaxClaims = 0;                    // until it begins again
  std::vector<std::string> RewardsIds;  // pools, paid one after the other
  std::vector<TimeBonusResetCondition> TimeBonusResetConditions;
  TimeBonusType ConfigType = TimeBonusType::None;
  std::optional<TimeBonusBundleConfig> BundleConfig;

  std::string IconId() const { return "TimeBonus" + Id; }
  size_t RoundLength() const;  // how many of the pools are paid before it begins again
};

struct TimeBonusConfigEntityMapper : IMapper<QVConfigGroup, TimeBonusConfigEntity> {
  std::shared_ptr<TimeBonusConfigEntity> Map(const QVConfigGroup& group) override;  // throws when a value is missing
};

}  // namespace lumora
