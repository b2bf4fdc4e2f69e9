/*
 * Checks the puzzle's configuration group by group: amounts in boosters and out-of-moves offers
 * must be at least 1, and a level's reward pool must hold a star.
 */
#include "modules/puzzle/config_checks.h"

#include <algorithm>

#include "framework/config/config_check.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

// Each amount is a path inside a group of the node; 0 is refused and 1 passes.
void CheckAmounts(const char* node, std::initializer_list<const char*> amounts) {
  CheckEach(QVConfig::GetNode(node).value(), [&](const QVConfigGroup& group) {
    for (const char* const amount : amounts) ExpectAtLeast(1, group, amount);
  });
}

}  // namespace

void CheckLevels(Container&) {
  CheckEach(QVConfig::GetNode(LevelsNode).value(), [](const QVConfigGroup& level) {
    // Comes before the lookup, whose value() would throw without naming the level if there were no
    // such pool.
    ExpectPool(level, "reward_id");
    const QVConfigGroup pool = QVConfig::GetNode("rewards.pools." + level.GetString("reward_id")).value();
    // One star among the rewards is enough. An empty pool has none, so it is refused too.
    if (std::ranges::none_of(pool.Groups(), [](const QVConfigGroup& reward) {
          return reward.TryGetItemId("Item") == QVInventoryItemsGenerated::Star_Id;
        }))
      Refuse(pool, "", "levels of the game are paid from this pool, so it needs a \"Star\", or the story stops");
  });
}

void CheckBoosters(Container&) { CheckAmounts(BoostersNode, {"Price.booster_amount", "Price.price_amount"}); }

void CheckOutOfMoves(Container&) { CheckAmounts(OutOfMovesNode, {"crystals_to_dispose", "moves_to_add"}); }

}  // namespace lumora
