#include "modules/rewards/reward_icons.h"

#include "engine/assets/assets.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr const char* LootBoxPicture = "art/items/gift_bag";

std::string AmountText(int min, int max) {
  return min == max ? std::to_string(min) : std::to_string(min) + '-' + std::to_string(max);
}
std::string AmountText(const BaseQuantity& quantity) {
  if (const auto* fixed = std::get_if<FixedQuantity>(&quantity)) return std::to_string(fixed->Value);
  const auto& random = std::get<RandomQuantity>(quantity);
  return AmountText(random.MinValue, random.MaxValue);
}

}  // namespace

void PoolContents::Inject(Injector& needs) {
  needs(container);
  needs(rewardPools);
  needs(itemsIconsManager);
  needs(lootBoxManager);
}

std::vector<PoolContents::Entry> PoolContents::Of(const std::string& poolId) {
  const auto config = rewardPools->GetFromRoot();
  const RewardsPool* pool = config ? config->Pools.Find(poolId) : nullptr;
  if (!pool) return {};
  std::vector<Entry> entries;
  for (const BaseRewardInfo& reward : pool->Rewards) {
    if (reward.As<PlaceholderRewardInfo>()) continue;
    Entry& entry = entries.emplace_back();
    entry.Amount = AmountText(reward.Quantity);
    const bool isSingle = entry.Amount == "1";
    if (const auto* item = reward.As<ItemRewardInfo>()) {
      entry.Sprite = itemsIconsManager->GetIconSprite(item->Id);
    } else if (isSingle) {
      entry.Amount.clear();
    }
    if (const auto* chest = reward.As<ChestRewardInfo>()) {
      if (const auto types = container->Find<ChestTypesConfig>())
        for (const ChestTypeDefinition& type : types->TypesList)
          if (type.Id.Id == chest->Id) entry.Sprite = type.Sprite;
    } else if (const auto* box = reward.As<LootboxRewardInfo>(); box && isSingle) {
      if (const auto only = lootBoxManager->GetOnlyItem(box->Id)) {
        entry.Sprite = itemsIconsManager->GetIconSprite(only->Id);
        entry.Amount = AmountText(only->MinQuantity, only->MaxQuantity);
      }
    }
    if (!entry.Sprite) entry.Sprite = container->Get<World>()->Use<Assets>().Load<lumora::Sprite>(LootBoxPicture);
  }
  return entries;
}

std::vector<PoolContents::Entry> PoolContents::Of(const Items& items) {
  std::vector<Entry> entries;
  for (const auto& [id, amount] : items)
    entries.push_back({itemsIconsManager->GetIconSprite(id), std::to_string(amount)});
  return entries;
}

void RewardIconsViewManager::Inject(Injector& needs) {
  needs(container);
  needs(contents);
}

std::vector<Object*> RewardIconsViewManager::Depict(const std::vector<PoolContents::Entry>& rewards) {
  std::vector<Object*> icons;
  const auto pattern = container->Get<World>()->Use<Assets>().Load<Template>("UI/RewardIcon");
  for (const PoolContents::Entry& reward : rewards) {
    Object& icon = Instantiate(*container, *pattern);
    icon.Get<RewardIconView>()->Show(reward);
    icons.push_back(&icon);
  }
  return icons;
}

void RewardIconView::Describe(Fields& fields) {
  fields("icon", icon);
  fields("amount", amount);
}

void RewardIconView::Show(const PoolContents::Entry& reward) {
  icon->sprite = reward.Sprite;
  amount->text = reward.Amount;
}

}  // namespace lumora
