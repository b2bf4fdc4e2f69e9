#include "framework/progress/complete_level.h"

#include "engine/services/signals.h"

namespace lumora {

// An event pays its own levels when it hears that they are completed.
Items CompleteLevel(ILevelManager& levels, SignalBus& signals, const OnLevelCompletedSignal& completed) {
  Items won;
  const Subscription paying = signals.On<OnLevelRewardGrantedSignal>([&](const OnLevelRewardGrantedSignal& reward) {
    if (!reward.Transaction) return;
    for (const auto& [id, amount] : reward.Transaction->CurrencySource) won.push_back({id, amount});
  });
  levels.CompleteLevel(completed.LevelConfig);
  signals.Fire(completed);
  return won;
}

void PayForLevel(const BaseLevelConfigEntity& level, IRewardManager& rewards, ISeedManager& seeds, SignalBus& signals) {
  constexpr bool LocksAmounts = false;
  const auto reward = rewards.GetRewardsAndGain(level.RewardId, seeds.GenerateRandom(), LocksAmounts);
  signals.Fire(OnLevelRewardGrantedSignal{reward.Transaction});
}

}  // namespace lumora
