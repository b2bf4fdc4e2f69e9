#include "modules/mission_rewards/fountain_config.h"

#include <algorithm>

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
  project.Rebind<lumora::FountainConfig>().Value(FountainConfig);
}

void ItemTypesConfigInstaller::InstallBindings(Container& project) {
  project.Rebind<lumora::ItemTypesConfig>().Value(ItemTypesConfig);
}

}  // namespace lumora
