#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/services/signals.h"
#include "framework/contracts/rewards.h"
#include "modules/time_bonus/time_bonus_notifications_manager.h"

namespace lumora {

DateTime CooldownEnd(const TimeBonusConfigEntity& bonus, const TimeBonusPlayerProfileEntity& progress);
DateTime PeriodEnd(const TimeBonusConfigEntity& bonus, const TimeBonusPlayerProfileEntity& progress);

struct AvailableConfigEntity {
  TimeBonusPlayerProfileEntity PlayerProfile;
  std::shared_ptr<TimeBonusConfigEntity> ConfigEntity;
};

// Knows which bonuses can be claimed, and pays them. What has passed while nobody asked is made up for at the next
// question.
class TimeBonusManager {
 public:
  void Inject(Injector& needs);

  void Initialize(const PreloaderExitFlowParametrizedSignal&);  // a bonus that is new to the player begins
  std::vector<AvailableConfigEntity> GetAvailableBonuses();
  // For one of those. Nothing when that fails.
  std::optional<RewardResults> CollectBonus(const std::string& bonusId);

 private:
  using Progress = TimeBonusPlayerProfileEntity;
  using Bonus = TimeBonusConfigEntity;

  DateTime GetNewPeriodStartTime(const Bonus& bonus);
  void ForgetTheFuture(const Bonus& bonus, Progress& progress);
  bool IsAvailable(const Bonus& bonus, const Progress& progress);
  void CheckResetState(const Bonus& bonus, Progress& progress);
  bool Holds(TimeBonusResetCondition condition, const Bonus& bonus, const Progress& progress, DateTime now) const;
  void Reset(const Bonus& bonus, Progress& progress);

  std::shared_ptr<IRepository<TimeBonusConfigEntity>> configs;
  std::shared_ptr<IPlayerProfileManager> profileManager;
  std::shared_ptr<ITimeManager> timeManager;
  std::shared_ptr<IRewardManager> rewardManager;
  std::shared_ptr<ISeedManager> seedManager;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<TimeBonusNotificationsManager> notifications;
};

}  // namespace lumora
