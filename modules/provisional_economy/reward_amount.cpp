/*
 * Adds up the rewards of the pool whose value is itemName and writes the sum, once, when the
 * component is created.
 */
#include "modules/provisional_economy/reward_amount.h"

namespace lumora {

void RewardAmount::Describe(Fields& fields) {
  fields("label", label);
  fields("pool", pool);
  fields("itemName", itemName);
}

void RewardAmount::Created() {
  // Stays 0 when no reward matches, and the label then says "+0".
  int amount = 0;
  for (const auto& reward : rewardManager->GetRewards(pool, 0))
    if (reward->Value == itemName) amount += reward->Amount;
  label->text = "+" + std::to_string(amount);
}

}  // namespace lumora
