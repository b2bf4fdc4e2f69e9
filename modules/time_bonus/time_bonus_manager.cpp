#include "modules/time_bonus/time_bonus_manager.h"

#include <algorithm>
#include <chrono>

#include "base/zembla_logger.h"
#include "framework/profile/claim.h"

namespace lumora {
namespace {

using BonusHours = std::chrono::duration<double, std::ratio<3600>>;

DateTime After(DateTime time, BonusHours hours) { return time + std::chrono::duration_cast<TimeSpan>(hours); }

}  // namespace

DateTime CooldownEnd(const TimeBonusConfigEntity& bonus, const TimeBonusPlayerProfileEntity& progress) {
  return After(progress.LastClaimedTime, BonusHours(bonus.CooldownConfigEntity.Time / 60));
}
DateTime PeriodEnd(const TimeBonusConfigEntity& bonus, const TimeBonusPlayerProfileEntity& progress) {
  return After(progress.PeriodStartedTime, BonusHours(bonus.CooldownConfigEntity.StartNextBonusPeriod));
}

void TimeBonusManager::Inject(Injector& needs) {
  needs(configs);
  needs(profileManager);
  needs(timeManager);
  needs(rewardManager);
  needs(seedManager);
  needs(signalBus);
  needs(notifications);
}

void TimeBonusManager::Initialize(const PreloaderExitFlowParametrizedSignal&) {
  auto& known = profileManager->GetOrEmpty<TimeBonusPlayerProfile>()->TimeBonuses;
  for (const auto& bonus : configs->GetAll()) {
    const bool hasPeriods =
        std::ranges::count(bonus->TimeBonusResetConditions, TimeBonusResetCondition::NextBonusPeriod) > 0;
    if (std::ranges::count(known, bonus->Id, &Progress::ConfigId)) {
      if (!hasPeriods) notifications->CancelPeriodNotification(*bonus);  // it may have had some until now
      continue;
    }
    const DateTime start = GetNewPeriodStartTime(*bonus);
    known.push_back({.ConfigId = bonus->Id, .PeriodStartedTime = start, .TimeBonusStartTime = start});
    if (hasPeriods) notifications->CreatePeriodNotification(*bonus, known.back());
  }
  profileManager->Save();
}

DateTime TimeBonusManager::GetNewPeriodStartTime(const Bonus& bonus) {
  const DateTime now = timeManager->GetCurrentTime(), today = now.Date() + bonus.StartTime;
  return now < today ? today : today + std::chrono::days(1);
}

// --- claiming

std::vector<AvailableConfigEntity> TimeBonusManager::GetAvailableBonuses() {
  std::vector<AvailableConfigEntity> available;
  for (Progress& progress : profileManager->GetOrEmpty<TimeBonusPlayerProfile>()->TimeBonuses) {
    const auto bonus = configs->Get([&](const Bonus& one) { return one.Id == progress.ConfigId; });
    if (!bonus) continue;
    ForgetTheFuture(*bonus, progress);
    CheckResetState(*bonus, progress);
    if (IsAvailable(*bonus, progress)) available.push_back({progress, bonus});
  }
  return available;
}

// The clock was wrong then, and the player would wait until it is right.
void TimeBonusManager::ForgetTheFuture(const Bonus& bonus, Progress& progress) {
  const DateTime now = timeManager->GetCurrentTime(), next = GetNewPeriodStartTime(bonus);
  if (progress.LastClaimedTime <= now && progress.PeriodStartedTime <= next) return;
  progress.LastClaimedTime = std::min(progress.LastClaimedTime, now);
  progress.PeriodStartedTime = std::min(progress.PeriodStartedTime, next);
  progress.TimeBonusStartTime = std::min(progress.TimeBonusStartTime, next);
  profileManager->Save();
}

bool TimeBonusManager::IsAvailable(const Bonus& bonus, const Progress& progress) {
  const DateTime now = timeManager->GetCurrentTime();
  const CooldownConfigEntity& rules = bonus.CooldownConfigEntity;
  const bool isRested = (rules.Time != 0 && now > CooldownEnd(bonus, progress)) ||
                        (rules.StartNextBonusPeriod != 0 && now >= PeriodEnd(bonus, progress));
  return isRested && now - now.Date() >= bonus.StartTime && progress.CurrentClaims < bonus.MaxClaims;
}

std::optional<RewardResults> TimeBonusManager::CollectBonus(const std::string& bonusId) {
  auto& known = profileManager->GetOrEmpty<TimeBonusPlayerProfile>()->TimeBonuses;
  const auto progress = std::ranges::find(known, bonusId, &Progress::ConfigId);
  if (progress == known.end()) {
    ZemblaLogger::LogError("Player profile entity with time bonus id {0} not found", {bonusId});
    return std::nullopt;
  }
  const auto bonus = configs->Get([&](const Bonus& one) { return one.Id == bonusId; });
  if (!bonus) {
    ZemblaLogger::LogError("Config for time bonus with id {0} not found", {bonusId});
    return std::nullopt;
  }
  if (progress->CurrentClaims >= bonus->MaxClaims) return std::nullopt;

  notifications->CancelCooldownNotification(*bonus);
  const int last = static_cast<int>(bonus->RewardsIds.size()) - 1;  // the configuration may have become shorter
  const int place = std::clamp(progress->CurrentBonusIndex, 0, last);
  const std::string& pool = bonus->RewardsIds[place];
  // The player's own day: that of UTC may change in his evening, between two devices that he plays.
  const DateTime today = timeManager->GetCurrentTime().ToLocal().Date().As(DateTime::Kind::Utc);
  const RepeatedClaim claim(*profileManager, bonusId + " on " + today.WireText());
  const RewardResults rewards =
      rewardManager->GetRewardsAndGain(pool, seedManager->GenerateRandom(), false).RewardResults;
  ++progress->CurrentClaims;
  progress->CurrentBonusIndex = std::min(place + 1, last);
  progress->LastClaimedTime = timeManager->GetCurrentTime();
  CheckResetState(*bonus, *progress);
  profileManager->Save();
  signalBus->Fire(OnTimeBonusCollectedSignal{bonus, rewards});
  notifications->CreateCooldownNotification(*bonus, *progress);
  return rewards;
}

// --- beginning again

void TimeBonusManager::CheckResetState(const Bonus& bonus, Progress& progress) {
  if (progress.LastClaimedTime == DateTime()) return;
  const DateTime now = timeManager->GetCurrentTime();
  if (bonus.ConfigType == TimeBonusType::Random) {
    if (now >= After(progress.TimeBonusStartTime, BonusHours(bonus.BonusPeriodLength))) Reset(bonus, progress);
  } else if (bonus.ConfigType == TimeBonusType::Sequential) {
    const auto& conditions = bonus.TimeBonusResetConditions;
    const auto held = std::ranges::find_if(conditions, [&](auto one) { return Holds(one, bonus, progress, now); });
    if (held == conditions.end()) return;
    const bool isNewPeriod = *held == TimeBonusResetCondition::NextBonusPeriod;
    if (isNewPeriod) notifications->CancelPeriodNotification(bonus);
    Reset(bonus, progress);
    if (isNewPeriod) notifications->CreatePeriodNotification(bonus, progress);
  }
}

bool TimeBonusManager::Holds(TimeBonusResetCondition condition, const Bonus& bonus, const Progress& progress,
                             DateTime now) const {
  switch (condition) {
    case TimeBonusResetCondition::None:
      return false;
    case TimeBonusResetCondition::ClaimMissed:
      return now >= PeriodEnd(bonus, progress) && progress.LastClaimedTime < progress.PeriodStartedTime;
    case TimeBonusResetCondition::FinalBonus:
      // Once for each claim: a list of one is always at its last.
      return progress.CurrentClaims > 0 && progress.CurrentBonusIndex >= static_cast<int>(bonus.RewardsIds.size()) - 1;
    case TimeBonusResetCondition::NextBonusPeriod:
      return now >= PeriodEnd(bonus, progress);
  }
  return false;
}

void TimeBonusManager::Reset(const Bonus& bonus, Progress& progress) {
  progress.CurrentClaims = progress.CurrentBonusIndex = 0;
  progress.LastClaimedTime = timeManager->GetCurrentTime();
  progress.PeriodStartedTime = progress.TimeBonusStartTime = GetNewPeriodStartTime(bonus);
  profileManager->Save();
}

}  // namespace lumora
