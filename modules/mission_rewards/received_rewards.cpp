/*
 * Turns drawn rewards into saved records and back, and tells whether a round of a reward has been
 * paid. A claim names one round by the count of earlier ones and the reward's id; `ClaimFor`
 * writes it and `Counts` reads it back, so both must agree on the format.
 */
#include "modules/mission_rewards/received_rewards.h"

#include <cstdlib>

#include "engine/objects/value_fields.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

void GrantedRewardInfo::Describe(Fields& fields) {
  fields("ItemsGranted", ItemsGranted);
  fields("ChestsGranted", ChestsGranted);
  fields("EarlierTimes", EarlierTimes);
}

void PickedReward::Describe(Fields& fields) {
  fields("Item", Item);
  fields("Chest", Chest);
  fields("Value", Value);
  fields("Amount", Amount);
  fields("IsFree", IsFree);
}

PickedReward PickedReward::Of(const BaseRewardResult& result) {
  PickedReward picked{.Value = result.Value, .Amount = result.Amount};
  if (const auto* item = dynamic_cast<const ItemRewardResult*>(&result)) picked.Item = item->Id;
  if (const auto* chest = dynamic_cast<const ChestRewardResult*>(&result)) {
    picked.Chest = chest->Id;
    picked.IsFree = chest->IsFree;
  }
  return picked;
}

// Only items are looked up; chests and placeholders pass as known.
bool PickedReward::IsKnown() const { return Item.IsEmpty() || QVInventoryItems::TryGetItemById(Item); }

std::shared_ptr<BaseRewardResult> PickedReward::Result() const {
  if (Item != Guid()) return std::make_shared<ItemRewardResult>(Item, Value, Amount);
  if (!Chest.empty()) return std::make_shared<ChestRewardResult>(Chest, Value, Amount, IsFree);
  // A placeholder comes back without the value and amount it was saved with.
  return std::make_shared<PlaceholderRewardResult>();
}

void ReceivedRewardsPlayerProfile::Describe(Fields& fields) {
  fields("ProcessedRewards", ProcessedRewards);
  fields("PickedRewards", PickedRewards);
}

std::string ReceivedRewardsPlayerProfile::ClaimFor(const std::string& rewardId) const {
  const GrantedRewardInfo* const info = ProcessedRewards.Find(rewardId);
  return std::to_string(info ? info->EarlierTimes : 0) + ' ' + rewardId;
}

bool ReceivedRewardsPlayerProfile::Counts(const std::string& claim) const {
  // Cuts at the first space, so ids may hold spaces themselves.
  const std::string id = claim.substr(claim.find(' ') + 1);
  const GrantedRewardInfo* const info = ProcessedRewards.Find(id);
  // Whatever was drawn, it is paid once the mission has completed, which puts an end to the pick.
  const bool isPaid = info && info->ChestsGranted && !PickedRewards.Contains(id);
  // With `EarlierTimes` 1 and the round unpaid, "0 post" counts (1 > 0) and "1 post" does not;
  // once paid, 1 + 1 > 1 holds. `atoi` stops at the space.
  return info && info->EarlierTimes + isPaid > std::atoi(claim.c_str());
}

}  // namespace lumora
