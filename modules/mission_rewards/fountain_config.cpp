/*
 * Describes how rewards look when they spring out, and looks rewards up in these settings.
 * ParticlesFor splits an amount over variants of different sizes. GetFountainRewardItem and
 * GetItemType tell items from chests by their dynamic type and then compare ids. The two
 * installers bind the config they hold in the project's container.
 */
#include "modules/mission_rewards/fountain_config.h"

#include <algorithm>
#include <numeric>

#include "engine/draw/material.h"
#include "engine/draw/texture.h"
#include "engine/objects/template.h"

namespace lumora {

void RewardKindOverrideEntity::Describe(Fields& fields) {
  fields("RewardKind", RewardKind);
  fields("FountainTemplate", FountainTemplate);
}

void FountainVariant::Describe(Fields& fields) {
  fields("Count", Count);
  fields("MinInstances", MinInstances);
  fields("Sprite", Sprite);
  fields("Material", Material);
  fields("FountainTemplate", FountainTemplate);
  fields("RewardKindOverrides", RewardKindOverrides);
  fields("RewardSoundKey", RewardSoundKey);
  fields("RewardSoundDelay", RewardSoundDelay);
  fields("CollectSoundKey", CollectSoundKey);
}

// The result follows the order of variants, not of size. One pass sets the minimums aside from the
// smallest up, the next divides the rest from the largest down. For sizes 10, 5 and 1 with
// minimums 0, 1 and 2, an amount of 23 first gives up 2 and 5; the 16 left make one of each size,
// so the result is 1, 2 and 3.
std::vector<int> ParticlesFor(const std::vector<FountainVariant>& variants, int amount) {
  std::vector<size_t> order(variants.size());  // the largest first
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, std::greater(), [&](size_t i) { return variants[i].Count; });

  std::vector<int> particles(variants.size());
  size_t first = 0;  // what is larger would not leave enough for the small ones
  // Stops before index 0, so the minimum of the largest variant has no effect, and first == 0 can
  // stand for "no minimum has failed".
  for (size_t i = order.size(); i-- > 1 && first == 0;) {
    const FountainVariant& variant = variants[order[i]];
    if (variant.MinInstances < 1) continue;
    if (amount < variant.Count * variant.MinInstances) {
      // The second pass will start at this size, so larger ones get nothing. With sizes 10, 5 and
      // 1, minimums 0, 1 and 3 and an amount of 6, the 3 left cannot pay for a 5, and the result
      // is 0, 0 and 6.
      first = i;
    } else {
      amount -= variant.Count * variant.MinInstances;
      particles[order[i]] = variant.MinInstances;
    }
  }
  for (size_t i = first; i < order.size(); ++i) {
    const int count = variants[order[i]].Count;
    int& own = particles[order[i]];
    // A Count of zero is passed over, as it would divide by zero.
    if (count > 0) own += amount / count, amount %= count;
    // A remainder too small for the smallest size adds one more particle, but only where that size
    // already has some: 12 in fives shows 3, while 3 in fives shows none.
    if (own > 0 && amount > 0 && i + 1 == order.size()) ++own;
  }
  return particles;
}

void FountainRewardItem::Describe(Fields& fields) {
  fields("ItemId", ItemId);
  fields("FountainVariants", FountainVariants);
}

void FountainRewardChest::Describe(Fields& fields) {
  fields("id", id);
  fields("FountainVariants", FountainVariants);
}

void FountainConfig::Describe(Fields& fields) {
  fields("RewardKinds", RewardKinds);
  fields("DefaultFountainTemplate", DefaultFountainTemplate);
  fields("Items", Items);
  fields("Chests", Chests);
}

// The pointer leads into Items or Chests, so it is good only while those vectors stay unchanged.
const IFountainRewardCommonItem* FountainConfig::GetFountainRewardItem(const BaseRewardResult& reward) const {
  if (const auto* item = dynamic_cast<const ItemRewardResult*>(&reward)) {
    const auto entry = std::ranges::find(Items, ItemId(item->Id), &FountainRewardItem::ItemId);
    return entry == Items.end() ? nullptr : &*entry;
  }
  if (const auto* chest = dynamic_cast<const ChestRewardResult*>(&reward)) {
    const auto entry = std::ranges::find(Chests, chest->Id, &FountainRewardChest::id);
    return entry == Chests.end() ? nullptr : &*entry;
  }
  return nullptr;
}

// If several types list the reward, the first one wins.
std::optional<CollectItemType> GetItemType(const ItemTypesConfig& config, const BaseRewardResult& reward) {
  const auto* const item = dynamic_cast<const ItemRewardResult*>(&reward);
  const auto* const chest = dynamic_cast<const ChestRewardResult*>(&reward);
  for (const ItemTypeWithItems& type : config.TypesWithItems)
    if ((item && std::ranges::count(type.Items, ItemId(item->Id))) ||
        (chest && std::ranges::count(type.ChestIds, chest->Id, &ChestId::Id)))
      return type.ItemType;
  return std::nullopt;
}

void FountainConfigInstaller::InstallBindings(Container& project) {
  // The member hides the type of the same name, hence the namespace.
  project.Rebind<lumora::FountainConfig>().Value(FountainConfig);
}

void ItemTypesConfigInstaller::InstallBindings(Container& project) {
  project.Rebind<lumora::ItemTypesConfig>().Value(ItemTypesConfig);
}

}  // namespace lumora
