#include "modules/relic_trails/season.h"

#include <algorithm>
#include <climits>
#include <stdexcept>

#include "engine/assets/assets.h"
#include "engine/draw/texture.h"
#include "engine/objects/value_fields.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "sdk/content/config/qv_config_group.h"

namespace lumora {
namespace {

constexpr const char *GenericReward = "genericReward", *LootBoxReward = "lootBoxReward", *OutfitReward = "outfitReward";

OutfitItemInfo ReadOutfit(const QVConfigGroup& outfit) {
  return {outfit.GetString("Category"), outfit.GetString("Item"), outfit.TryGetString("IconOverride").value_or(""),
          outfit.GetString("Title")};
}

}  // namespace

ThresholdRewardEntity SeasonEntityWithThresholdsMapper::ReadReward(const QVConfigGroup& tier) const {
  if (const auto item = tier.TryGetNode(GenericReward))
    return ThresholdGenericRewardEntity{item->GetItemId("Item"), item->GetInt("Quantity")};
  if (const auto box = tier.TryGetNode(LootBoxReward))
    return ThresholdLootBoxRewardEntity{box->GetString("LootBox"), box->TryGetString("IconOverride").value_or("")};
  if (const auto outfit = tier.TryGetNode(OutfitReward)) {
    const OutfitItemInfo female = ReadOutfit(outfit->GetNode("Female")), male = ReadOutfit(outfit->GetNode("Male"));
    const auto hangs = [&](const OutfitItemInfo& item) {
      return wardrobe && wardrobe->IsItemGranted(item.CategoryId, item.ItemId);
    };
    const auto otherwise = tier.TryGetNode("otherwise");
    if (otherwise && hangs(female) && hangs(male)) return ReadReward(*otherwise);
    return ThresholdOutfitRewardEntity{female, male};
  }
  throw std::runtime_error("$Reward not found in " + tier.Name + " config");
}

std::shared_ptr<SeasonEntityWithThresholds> SeasonEntityWithThresholdsMapper::Map(const QVConfigGroup& season) {
  const auto entity = std::make_shared<SeasonEntityWithThresholds>();
  entity->SeasonInfo = {season.GetString("title"), season.GetString("description"), season.GetString("popup_id"),
                        season.GetInt("skipCost")};
  for (const QVConfigGroup& tier : season.GetNode("thresholds").Groups()) {
    entity->Thresholds.push_back(
        {tier.Name, ReadReward(tier), tier.GetInt("RequiredCoins"), tier.GetBool("IsMilestone"), tier.GetInt("Order")});
    const ThresholdEntity& read = entity->Thresholds.back();
    if (read.RequiredCoins < 1) throw std::runtime_error(tier.Name + " needs no coins");
    const auto* const things = std::get_if<ThresholdGenericRewardEntity>(&read.RewardEntity);
    if (things && things->Quantity < 1) throw std::runtime_error(tier.Name + " gives nothing");
  }
  if (entity->Thresholds.empty()) throw std::runtime_error("the season has no tiers");
  std::ranges::stable_sort(entity->Thresholds, {}, &ThresholdEntity::Index);
  if (entity->SeasonInfo.UnlockPrice < 0) throw std::runtime_error("skipCost is below 0");
  return entity;
}

void SeasonData::ComputeTiers(int64_t coins, int lastCompleted) {
  const int last = static_cast<int>(ThresholdsData.size()) - 1;
  TargetThreshold = 0;
  ClaimableThreshold = -1;
  const auto tiers = ThresholdsData | std::views::transform(&ThresholdData::ThresholdEntity);
  int64_t progress = 0;
  bool isOpen = false;  // an unclaimed tier has been met
  for (int i = 0; i <= last; ++i) {
    auto& state = ThresholdsData[i].ThresholdState;
    const int needed = tiers[i].RequiredCoins;
    const int64_t left = coins - CoinsFor(tiers | std::views::take(i));
    if (i <= lastCompleted) {
      state = ThresholdState::Complete;
    } else if (!isOpen && left >= needed) {
      state = ThresholdState::Claimable;
      ClaimableThreshold = i;
    } else if (!isOpen || left >= 0) {
      state = ThresholdState::Unlocked;
      ThresholdAmount = needed;
      progress = left;
      TargetThreshold = i;
    } else {
      state = ThresholdState::Locked;
    }
    isOpen = isOpen || i > lastCompleted;
  }
  AllCompleted = lastCompleted >= last;
  if (AllCompleted || ClaimableThreshold == last) {
    ThresholdAmount = progress = tiers[last].RequiredCoins;
    TargetThreshold = last;
  }
  ThresholdProgress = static_cast<int>(std::clamp<int64_t>(progress, INT_MIN, ThresholdAmount));
  ProgressDone = progress >= ThresholdAmount;
}

// --- as it is saved

namespace {

// As an object with one member, which is named like in the configuration.
struct RewardField {
  static void Read(ThresholdRewardEntity& reward, const Json& json, FieldReader& reader) {
    TryRead<ThresholdGenericRewardEntity>(reward, json, reader);
    TryRead<ThresholdLootBoxRewardEntity>(reward, json, reader);
    TryRead<ThresholdOutfitRewardEntity>(reward, json, reader);
  }
  static void Write(const ThresholdRewardEntity& reward, JsonWriter& out) {
    out.BeginObject();
    std::visit(
        [&]<class T>(const T& one) {
          out.Key(KeyOf<T>);
          FieldTypeOf<T>().write(&one, out);
        },
        reward);
    out.EndObject();
  }

 private:
  template <class T>
  static constexpr const char* KeyOf = std::is_same_v<T, ThresholdGenericRewardEntity>   ? GenericReward
                                       : std::is_same_v<T, ThresholdLootBoxRewardEntity> ? LootBoxReward
                                                                                         : OutfitReward;
  template <class T>
  static void TryRead(ThresholdRewardEntity& reward, const Json& json, FieldReader& reader) {
    if (const Json* const found = json.Find(KeyOf<T>)) FieldTypeOf<T>().read(&reward.emplace<T>(), *found, reader);
  }
};

}  // namespace

void SeasonGeneralInfo::Describe(Fields& fields) {
  fields("Title", Title);
  fields("Description", Description);
  fields("PopupId", PopupId);
  fields("UnlockPrice", UnlockPrice);
}

void OutfitItemInfo::Describe(Fields& fields) {
  fields("CategoryId", CategoryId);
  fields("ItemId", ItemId);
  fields("IconOverride", IconOverride);
  fields("Title", Title);
}

void ThresholdGenericRewardEntity::Describe(Fields& fields) {
  fields("Item", Item);
  fields("Quantity", Quantity);
}

void ThresholdLootBoxRewardEntity::Describe(Fields& fields) {
  fields("LootBox", LootBox);
  fields("IconOverride", IconOverride);
}

void ThresholdOutfitRewardEntity::Describe(Fields& fields) {
  fields("FemaleItem", FemaleItem);
  fields("MaleItem", MaleItem);
}

void ThresholdEntity::Describe(Fields& fields) {
  fields("Id", Id);
  fields.Converted<RewardField>("Reward", RewardEntity);
  fields("RequiredCoins", RequiredCoins);
  fields("IsMilestone", IsMilestone);
  fields("Index", Index);
}

void SeasonEntityWithThresholds::Describe(Fields& fields) {
  fields("SeasonInfo", SeasonInfo);
  fields("Thresholds", Thresholds);
}

// --- pictures

void SeasonDataMapper::Inject(Injector& needs) {
  needs(world);
  needs(lootBoxes);
  needs(items);
  needs(customization);
}

Season SeasonDataMapper::Map(const SeasonEntityWithThresholds& entity, int64_t eventId, DateTime end, bool isTutorial) {
  const auto season = std::make_shared<SeasonData>();
  season->SeasonEntity = entity.SeasonInfo;
  season->EventId = eventId;
  season->EndData = end;
  season->IsTutorial = isTutorial;
  for (const ThresholdEntity& threshold : entity.Thresholds) {
    ThresholdData& tier = season->ThresholdsData.emplace_back(ThresholdData{threshold});
    std::visit([&](const auto& reward) { Depict(tier, reward); }, threshold.RewardEntity);
  }
  return season;
}

std::shared_ptr<Sprite> SeasonDataMapper::BuiltIn(const std::string& name) {
  return name.empty() ? nullptr : world->Use<Assets>().Load<Sprite>(name);
}

void SeasonDataMapper::Depict(ThresholdData& tier, const ThresholdGenericRewardEntity& reward) {
  const auto item = items->GetItemById(reward.Item);
  if (!item) throw std::invalid_argument("Can't find info for item with id " + reward.Item.Text());
  tier.Female = tier.Male = {item->NameForDisplay, BuiltIn(item->IconName)};
}

void SeasonDataMapper::Depict(ThresholdData& tier, const ThresholdLootBoxRewardEntity& reward) {
  const auto name = lootBoxes->TryGetLootBoxNameById(reward.LootBox);
  if (!name) throw std::invalid_argument("Can't find lootbox with id " + reward.LootBox);
  const auto special = BuiltIn(reward.IconOverride);
  tier.Female = tier.Male = {*name, special ? special : BuiltIn("Icon_LootBox")};
}

void SeasonDataMapper::Depict(ThresholdData& tier, const ThresholdOutfitRewardEntity& reward) {
  tier.Female = PictureOf(reward.FemaleItem);
  tier.Male = PictureOf(reward.MaleItem);
}

std::optional<RewardPicture> SeasonDataMapper::PictureOf(const OutfitItemInfo& outfit) {
  const auto item = customization->GetItemInfo(outfit.CategoryId, outfit.ItemId);
  if (!item) return {};
  const auto special = BuiltIn(outfit.IconOverride);
  return {{outfit.Title, special ? special : item->Icon()}};
}

}  // namespace lumora
