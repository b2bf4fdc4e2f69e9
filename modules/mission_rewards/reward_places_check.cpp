/*
 * Looks through the configuration for everything that can be won and logs what the game could not
 * present. It first gathers the items that have a counter in the HUD's templates, then walks the
 * reward trees and holds each item or chest against pictures, counters, fountains and types. Apart
 * from that, it checks that the fountains' particles live long enough. Templates are examined as
 * they are stored, so no HUD has to be on screen. Findings are reported and the check goes on, so
 * one run shows them all.
 */
#include "modules/mission_rewards/reward_places_check.h"

#include <algorithm>
#include <set>

#include "base/zembla_logger.h"
#include "engine/assets/assets.h"
#include "engine/draw/particles.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "framework/config/config_check.h"
#include "modules/mission_rewards/fountain_config.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "ui/hud/resource_view.h"

namespace lumora {
namespace {

// Gathers the items from the main HUD and from the elements that modules add to it. Duplicates may
// occur and do no harm, since the list is only searched.
std::vector<ItemId> ItemsWithCounters(Container& module, const ItemTypesConfig& types) {
  std::vector<std::shared_ptr<Template>> hud{module.Get<World>()->Use<Assets>().Load<Template>("HudCanvas")};
  for (const auto& element : module.All<IHudElement>()) hud.push_back(element->GetTemplate());
  std::vector<ItemId> items;
  for (const auto& part : hud) {
    // An element may come without a template, and has no counters then.
    if (!part) continue;
    // Inactive objects count as well, because a counter may be hidden until it is needed.
    for (const HudResourceView* counter : part->Top().All<HudResourceView>(Include::Inactive))
      items.push_back(counter->itemId);
    // These targets stand for items by way of their types, so the configured types are needed to
    // turn them into ids.
    for (const HudRegionRewardTargets* targets : part->Top().All<HudRegionRewardTargets>(Include::Inactive))
      std::ranges::copy(targets->ItemsOf(types), std::back_inserter(items));
  }
  return items;
}

class PlacesCheck {
 public:
  explicit PlacesCheck(Container& module)
      : fountains(module.Get<FountainConfig>()),
        types(module.Get<ItemTypesConfig>()),
        icons(module.Get<IItemsIconsManager>()),
        counted(ItemsWithCounters(module, *types)) {}

  // Examines the nodes below the given one, the deepest first, but not the given node itself. A
  // node may hold both "Item" and "Chest", and then both are checked.
  void CheckBelow(const QVConfigGroup& node) {
    CheckEach(node, [this](const QVConfigGroup& below) {
      CheckBelow(below);
      // Asks first whether there is an item id, so that nodes without one are passed over quietly.
      // The reward made from it has amount 1 and no kind, just enough to look up its entries.
      if (const auto item = below.TryGetItemId("Item") ? below.GetItem("Item") : nullptr)
        CheckReward(below, "Item", item->Name, ItemRewardResult(item->Id, "", 1));
      if (const auto chest = below.TryGetString("Chest"))
        CheckReward(below, "Chest", *chest, ChestRewardResult(*chest, "", 1, false));
    });
  }

 private:
  void CheckReward(const QVConfigGroup& node, const char* key, const std::string& name,
                   const BaseRewardResult& reward) {
    // The name is noted before the checks, so a reward that fails is reported at the first place
    // met and not again at the others.
    if (!known.insert(name).second) return;
    const auto refuse = [&](const char* reason) { Refuse(node, key, '"' + name + "\" can be won, but " + reason); };
    // Null for a chest, which is therefore spared the questions about picture and counter.
    // Fountain and type are asked for both. There is no early return, so one reward can be refused
    // for several reasons.
    const auto* const item = dynamic_cast<const ItemRewardResult*>(&reward);
    if (item && !icons->GetIconSprite(item->Id)) refuse("has no picture");
    if (item && !std::ranges::count(counted, ItemId(item->Id))) refuse("has no counter on the HUD");
    if (!fountains->GetFountainRewardItem(reward)) refuse("FountainConfig has no entry for it");
    if (!GetItemType(*types, reward)) refuse("ItemTypesConfig has no type for it");
  }

  const std::shared_ptr<FountainConfig> fountains;
  // Must stay above "counted": members are initialised in the order of their declaration, and the
  // constructor reads the types to fill that list.
  const std::shared_ptr<ItemTypesConfig> types;
  const std::shared_ptr<IItemsIconsManager> icons;
  const std::vector<ItemId> counted;
  std::set<std::string> known;  // one place tells enough
};

// They lie on the map until everything has sprung out, and only then begin to fly.
void CheckLifetimes(const FountainConfig& config) {
  constexpr float Enough = 15;  // seconds
  // A set, so a template shared by many variants is checked and reported once. The default stands
  // for all variants that name none of their own.
  std::set<std::shared_ptr<Template>> patterns{config.DefaultFountainTemplate};
  const auto add = [&](const IFountainRewardCommonItem& reward) {
    for (const FountainVariant& variant : reward.FountainVariants) {
      if (variant.FountainTemplate) patterns.insert(variant.FountainTemplate);
      // A kind's own template replaces the variant's, so it has to last as long.
      for (const auto& own : variant.RewardKindOverrides) patterns.insert(own.FountainTemplate);
    }
  };
  std::ranges::for_each(config.Items, add);
  std::ranges::for_each(config.Chests, add);
  // The shortest lifetime counts, as some particles may get no more: a range from 14 to 20 is
  // reported, one from 15 is not. A template without any particle system is reported too.
  for (const auto& pattern : patterns)
    if (const auto* particles = pattern->Top().InChildren<ParticleSystem>(Include::Inactive);
        !particles || particles->lifetime.min < Enough)
      ZemblaLogger::LogError("The particles of \"" + pattern->name + "\" would be gone before they reach the HUD");
}

}  // namespace

void CheckRewardPlaces(Container& module) {
  CheckLifetimes(*module.Get<FountainConfig>());
  PlacesCheck places(module);
  // Either root may be absent from the configuration, and is skipped then.
  for (const char* path : {"rewards", "lootboxes_config"})
    if (const auto node = QVConfig::TryGetNode(path)) places.CheckBelow(*node);
}

}  // namespace lumora
