#include "modules/time_bonus/time_bonus_config.h"

#include <algorithm>
#include <stdexcept>

#include "base/text.h"
#include "framework/utilities/variables.h"

namespace lumora {

size_t TimeBonusConfigEntity::RoundLength() const {
  const bool endsBeforeLast = ConfigType == TimeBonusType::Sequential && RewardsIds.size() > 1 &&
                              std::ranges::count(TimeBonusResetConditions, TimeBonusResetCondition::FinalBonus) > 0;
  return RewardsIds.size() - endsBeforeLast;
}

std::shared_ptr<TimeBonusConfigEntity> TimeBonusConfigEntityMapper::Map(const QVConfigGroup& group) {
  const auto bonus = std::make_shared<TimeBonusConfigEntity>();
  bonus->Id = group.Name;
  const DateTime start = group.GetDateTime("bonus_period_start_time").ToUtc();
  bonus->StartTime = start - start.Date();
  bonus->BonusPeriodLength = group.GetDouble("bonus_period_length");
  bonus->CooldownConfigEntity = {group.GetDouble("cooldown.time"), group.GetDouble("cooldown.next_bonus_period")};
  bonus->MaxClaims = group.GetInt("max_claims");
  bonus->RewardsIds = Split(group.GetString("reward_id"), ',');
  if (std::ranges::count(bonus->RewardsIds, "")) throw std::runtime_error("reward_id must name a pool for each claim");
  bonus->ConfigType = ToEnum(group.GetString("bonus_type"), TimeBonusType::None);
  const QVConfigGroup conditions = group.GetNode("reset_conditions");
  for (const auto& condition : conditions.Variables())
    if (condition)
      bonus->TimeBonusResetConditions.push_back(
          ToEnum(conditions.GetString(condition->Name), TimeBonusResetCondition::None));
  if (const auto looks = group.TryGetNode("bundle_config"))
    bonus->BundleConfig = {looks->TryGetString("popup_config").value_or(""),
                           looks->TryGetString("icon_config").value_or(""),
                           looks->TryGetString("popups_config_installer").value_or("")};
  return bonus;
}

}  // namespace lumora
