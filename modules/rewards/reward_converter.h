#pragma once
#include <memory>

#include "engine/services/container.h"
#include "framework/contracts/rewards.h"
#include "modules/rewards/reward_infos.h"

namespace lumora {

// Makes of a configured reward what the player gets: it rolls its quantity and opens its loot boxes.
class RewardToRewardResultConverter {
 public:
  void Inject(Injector& needs);
  void ConvertRewardAndAddToList(int randomSeed, const BaseRewardInfo& reward, RewardResults& results);

 private:
  int AmountOf(const BaseQuantity& quantity, int randomSeed);

  std::shared_ptr<IRandomManager> randomManager;
  std::shared_ptr<ISeedManager> seedManager;
  std::shared_ptr<ILootBoxManager> lootBoxManager;
};

}  // namespace lumora
