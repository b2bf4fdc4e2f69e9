#include "modules/relic_trails/season_check.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <set>
#include <vector>

#include "framework/config/config_check.h"
#include "framework/contracts/shop.h"
#include "framework/module_frame/bindings.h"
#include "modules/relic_trails/season_popups.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/content/game_events/qv_game_event.h"
#include "sdk/core/settings/qv_inventory_item.h"
#include "ui/popups/popup_check.h"

namespace lumora {
namespace {

void CheckOutfit(Container& module, const QVConfigGroup& outfit) {
  ExpectText(outfit, "Title");
  const std::string item = outfit.GetString("Item");
  if (!module.Get<IPlayerCustomizationManager>()->GetItemInfo(outfit.GetString("Category"), item))
    Refuse(outfit, "Item", "the wardrobe has no \"" + item + "\" in this category");
}

void CheckReward(Container& module, const QVConfigGroup& tier) {
  if (const auto things = tier.TryGetNode("genericReward")) ExpectAtLeast(1, *things, "Quantity");
  if (const auto reward = tier.TryGetNode("lootBoxReward")) {
    const std::string box = reward->GetString("LootBox");
    if (!module.Get<ILootBoxManager>()->TryGetLootBoxNameById(box))
      Refuse(*reward, "LootBox", "there is no loot box \"" + box + '"');
  }
  if (const auto outfits = tier.TryGetNode("outfitReward"))
    for (const char* const whose : {"Female", "Male"}) CheckOutfit(module, outfits->GetNode(whose));
  if (const auto otherwise = tier.TryGetNode("otherwise")) CheckReward(module, *otherwise);
  const auto has = [&](const char* reward) { return tier.TryGetNode(reward).has_value(); };
  if (!has("genericReward") && !has("lootBoxReward") && !has("outfitReward"))
    Refuse(tier, "", "it needs a \"genericReward\", a \"lootBoxReward\" or an \"outfitReward\"");
}

// In crystals, as the shop sells it at its best. What it does not sell is worth nothing.
double WorthOf(Container& module, const Guid& item, int amount) {
  const auto crystal = module.Get<IInventoryItemsInfoManager>()->GetItemByName("Crystal");
  if (crystal && crystal->Id == item) return amount;
  double price = 0;
  for (const SectionDataEntity& section : module.Get<IOfferProviderManager>()->GetSectionData())
    for (const Offer& offer : section.Offers) {
      const auto& package = offer->SoftCurrencyPackage;
      if (!offer->IsSoftCurrencyOffer() || package->Items.size() != 1 || package->Items[0].Item->Id != item) continue;
      const double here = static_cast<double>(package->Costs[0].Amount) / package->Items[0].Amount;
      price = price > 0 ? std::min(price, here) : here;
    }
  return price * amount;
}

double MostWorthOfBox(Container& module, const std::string& box) {
  const auto worths = [&](const QVConfigGroup& loot) {
    std::vector<double> all;
    for (const QVConfigGroup& things : loot.Groups())
      all.push_back(WorthOf(module, things.GetItemId("Item"), things.GetInt("MaxQuantity")));
    std::ranges::sort(all, std::greater());
    return all;
  };
  double most = 0;
  for (const QVConfigGroup& tier : QVConfig::GetNode("lootboxes_config." + box + ".Tiers").value().Groups()) {
    const QVConfigGroup random = tier.GetNode("Random");
    const auto draws = static_cast<size_t>(std::max(random.GetInt("RewardsQuantity"), 0));
    std::vector<double> drawn = worths(random.GetNode("Pool"));
    if (random.GetBool("DuplicatesIsOk") && !drawn.empty()) drawn.assign(draws, drawn[0]);
    drawn.resize(std::min(draws, drawn.size()));
    const std::vector<double> fixed = worths(tier.GetNode("Fixed"));
    most = std::max(most, std::reduce(fixed.begin(), fixed.end()) + std::reduce(drawn.begin(), drawn.end()));
  }
  return most;
}

double WorthOfReward(Container& module, const QVConfigGroup& tier) {
  if (const auto things = tier.TryGetNode("genericReward"))
    return WorthOf(module, things->GetItemId("Item"), things->GetInt("Quantity"));
  if (const auto reward = tier.TryGetNode("lootBoxReward")) return MostWorthOfBox(module, reward->GetString("LootBox"));
  const auto otherwise = tier.TryGetNode("otherwise");
  return otherwise ? WorthOfReward(module, *otherwise) : 0;
}

// Else crystals could be bought with crystals, and the season would come along for nothing.
void CheckSkipCost(Container& module, const QVConfigGroup& season, const QVConfigGroup& tier) {
  const int64_t least = static_cast<int64_t>(WorthOfReward(module, tier)) + 1;
  if (season.GetInt("skipCost") < least)
    Refuse(season, "skipCost",
           "it must be " + std::to_string(least) + " or more, or \"" + tier.Name + "\" is sold below its price");
}

// A season comes again, to players who have won its outfit.
void ExpectGoodsInTheEnd(const QVConfigGroup& tier) {
  if (!tier.TryGetNode("outfitReward")) return;
  const auto otherwise = tier.TryGetNode("otherwise");
  if (!otherwise) Refuse(tier, "", "who has this outfit by then needs something \"otherwise\"");
  ExpectGoodsInTheEnd(*otherwise);
}

std::vector<QVConfigGroup> TiersInOrder(const QVConfigGroup& season) {
  auto tiers = season.GetNode("thresholds").Groups();
  std::ranges::stable_sort(tiers, {}, [](const QVConfigGroup& tier) { return tier.GetInt("Order"); });
  return tiers;
}

}  // namespace

void CheckSeason(Container& module, const QVConfigGroup& season) {
  ExpectText(season, "title");
  ExpectText(season, "description");
  ExpectAtLeast(1, season, "skipCost");
  ExpectPopup<RelicTrailsScreenPopupView>(ProjectOf(module), season, "popup_id");
  if (season.GetNode("thresholds").Groups().empty()) Refuse(season, "thresholds", "the season has no tiers");
  std::set<int> places;
  CheckEach(season.GetNode("thresholds"), [&](const QVConfigGroup& tier) {
    ExpectAtLeast(1, tier, "RequiredCoins");
    CheckReward(module, tier);
    CheckSkipCost(module, season, tier);
    if (!places.insert(tier.GetInt("Order")).second) Refuse(tier, "Order", "another tier has this place");
  });
  const auto entity = SeasonEntityWithThresholdsMapper().Map(season);
  module.Get<SeasonDataMapper>()->Map(*entity, 0, DateTime(), false);
}

// Players have claimed so many tiers from the first on.
void CheckSeasonOfEvent(Container& module, const QVGameEvent& season, const QVGameEvent* published) {
  CheckSeason(module, season);
  CheckEach(season.GetNode("thresholds"), ExpectGoodsInTheEnd);
  if (!published) return;
  const auto now = TiersInOrder(season), before = TiersInOrder(*published);
  for (size_t i = 0; i < before.size(); ++i) {
    if (i < now.size() && now[i].Name == before[i].Name) continue;
    const std::string reason = "the season runs, and prizes are counted by their places: here belongs \"" +
                               before[i].Name + "\", and new tiers follow the last";
    i < now.size() ? Refuse(now[i], "", reason) : Refuse(season, "thresholds", reason);
  }
}

}  // namespace lumora
