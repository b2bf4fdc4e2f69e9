#include "modules/puzzle/config_checks.h"

#include "framework/config/config_check.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {
namespace {

void CheckAmounts(const char* node, std::initializer_list<const char*> amounts) {
  CheckEach(QVConfig::GetNode(node).value(), [&](const QVConfigGroup& group) {
    for (const char* const amount : amounts) ExpectAtLeast(1, group, amount);
  });
}

}  // namespace

void CheckLevels(Container&) {
  CheckEach(QVConfig::GetNode(LevelsNode).value(), [](const QVConfigGroup& level) { ExpectPool(level, "reward_id"); });
}

void CheckBoosters(Container&) { CheckAmounts(BoostersNode, {"Price.booster_amount", "Price.price_amount"}); }

void CheckOutOfMoves(Container&) { CheckAmounts(OutOfMovesNode, {"crystals_to_dispose", "moves_to_add"}); }

}  // namespace lumora
