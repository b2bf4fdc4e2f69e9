#include "modules/rewards/reward_icons.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr const char* LootBoxPicture = "art/items/gift_bag";

std::string AmountText(const BaseQuantity& quantity) {
  if (const auto* fixed = std::get_if<FixedQuantity>(&quantity)) return std::to_string(fixed->Value);
  const auto& random = std::get<RandomQuantity>(quantity);
  return std::to_string(random.MinValue) + '-' + std::to_string(random.MaxValue);
}

}  // namespace

void PoolContents::Inject(Injector& needs) {
  needs(container);
  needs(rewardPools);
  needs(itemsIconsManager);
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
    if (const auto* item = reward.As<ItemRewardInfo>()) {
      entry.Item = item->Id;
      entry.Sprite = itemsIconsManager->GetIconSprite(item->Id);
    } else if (const auto* chest = reward.As<ChestRewardInfo>()) {
      if (const auto types = container->Find<ChestTypesConfig>())
        for (const ChestTypeDefinition& type : types->TypesList)
          if (type.Id.Id == chest->Id) entry.Sprite = type.Sprite;
    }
    if (!reward.As<ItemRewardInfo>() && entry.Amount == "1") entry.Amount.clear();
    if (!entry.Sprite) entry.Sprite = container->Get<World>()->Use<Assets>().Load<lumora::Sprite>(LootBoxPicture);
  }
  return entries;
}

void RewardIconsViewManager::Inject(Injector& needs) {
  needs(container);
  needs(contents);
}

std::vector<Object*> RewardIconsViewManager::GetReward(const std::string& rewardId) {
  std::vector<Object*> icons;
  const auto pattern = container->Get<World>()->Use<Assets>().Load<Template>("UI/RewardIcon");
  for (const PoolContents::Entry& reward : contents->Of(rewardId)) {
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

void RewardAmount::Describe(Fields& fields) {
  fields("label", label);
  fields("pool", pool);
  fields("itemName", itemName);
}

void RewardAmount::Inject(Injector& needs) {
  needs(contents);
  needs(catalogue);
}

void RewardAmount::Created() {
  const auto item = catalogue->GetItemByName(itemName);
  const auto entries = contents->Of(pool);
  const auto found = std::ranges::find(entries, item ? item->Id : Guid(), &PoolContents::Entry::Item);
  label->text = '+' + (found == entries.end() ? "0" : found->Amount);
}

}  // namespace lumora
