#include "modules/relic_trails/season_check.h"

#include <algorithm>
#include <set>
#include <vector>

#include "framework/config/config_check.h"
#include "framework/module_frame/bindings.h"
#include "modules/relic_trails/season_popups.h"
#include "sdk/content/game_events/qv_game_event.h"
#include "ui/popups/popup_check.h"

namespace lumora {
namespace {

void CheckOutfit(Container& module, const QVConfigGroup& outfit) {
  ExpectText(outfit, "Title");
  const std::string item = outfit.GetString("Item");
  if (!module.Get<IPlayerCustomizationManager>()->GetItemInfo(outfit.GetString("Category"), item))
    Refuse(outfit, "Item", "the wardrobe has no \"" + item + "\" in this category");
}

void CheckTier(Container& module, const QVConfigGroup& tier) {
  ExpectAtLeast(1, tier, "RequiredCoins");
  if (const auto things = tier.TryGetNode("genericReward")) ExpectAtLeast(1, *things, "Quantity");
  if (const auto reward = tier.TryGetNode("lootBoxReward")) {
    const std::string box = reward->GetString("LootBox");
    if (!module.Get<ILootBoxManager>()->TryGetLootBoxNameById(box))
      Refuse(*reward, "LootBox", "there is no loot box \"" + box + '"');
  }
  if (const auto outfits = tier.TryGetNode("outfitReward"))
    for (const char* const whose : {"Female", "Male"}) CheckOutfit(module, outfits->GetNode(whose));
  const auto has = [&](const char* reward) { return tier.TryGetNode(reward).has_value(); };
  if (!has("genericReward") && !has("lootBoxReward") && !has("outfitReward"))
    Refuse(tier, "", "it needs a \"genericReward\", a \"lootBoxReward\" or an \"outfitReward\"");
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
    CheckTier(module, tier);
    if (!places.insert(tier.GetInt("Order")).second) Refuse(tier, "Order", "another tier has this place");
  });
  const auto entity = SeasonEntityWithThresholdsMapper().Map(season);
  module.Get<SeasonDataMapper>()->Map(*entity, 0, DateTime(), false);
}

// Players have claimed so many tiers from the first on.
void CheckSeasonOfEvent(Container& module, const QVGameEvent& season, const QVGameEvent* published) {
  CheckSeason(module, season);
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
