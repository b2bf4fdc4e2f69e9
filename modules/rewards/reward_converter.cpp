#include "modules/rewards/reward_converter.h"

#include <algorithm>
#include <climits>

namespace lumora {

void RewardToRewardResultConverter::Inject(Injector& needs) {
  needs(randomManager);
  needs(seedManager);
  needs(lootBoxManager);
}

int RewardToRewardResultConverter::AmountOf(const BaseQuantity& quantity, int randomSeed) {
  if (const auto* fixed = std::get_if<FixedQuantity>(&quantity)) return fixed->Value;
  const auto& random = std::get<RandomQuantity>(quantity);
  return randomManager->NextInt(random.MinValue, std::min(random.MaxValue, INT_MAX - 1) + 1, randomSeed);
}

void RewardToRewardResultConverter::ConvertRewardAndAddToList(int randomSeed, const BaseRewardInfo& reward,
                                                              RewardResults& results) {
  const int amount = AmountOf(reward.Quantity, randomSeed);
  const int boxes = std::min(amount, MostBoxes);  // a flow may ask for any number
  if (const auto* item = reward.As<ItemRewardInfo>()) {
    results.push_back(std::make_shared<ItemRewardResult>(item->Id, reward.Value, amount));
  } else if (const auto* chest = reward.As<ChestRewardInfo>()) {
    results.push_back(std::make_shared<ChestRewardResult>(chest->Id, reward.Value, boxes, chest->IsFree));
  } else if (const auto* box = reward.As<LootboxRewardInfo>()) {
    for (int i = 0; i < boxes; ++i) {
      const int boxSeed = seedManager->Generate(std::to_string(randomSeed) + std::to_string(i));
      for (const auto& [id, count] : lootBoxManager->OpenLootBox(box->Id, boxSeed))
        results.push_back(std::make_shared<ItemRewardResult>(id, reward.Value, count));
    }
  } else {
    results.push_back(std::make_shared<PlaceholderRewardResult>());
  }
}

}  // namespace lumora
