#include "modules/puzzle/config_checks.h"

#include "framework/config/config_check.h"
#include "modules/puzzle/level_configuration.h"
#include "sdk/content/config/qv_config.h"

namespace lumora {
namespace {

void CheckAmounts(const char* node, std::initializer_list<const char*> amounts) {
  for (const QVConfigGroup& group : QVConfig::GetNode(node).value().Groups())
    for (const char* const amount : amounts) ExpectAtLeast(1, group, amount);
}

}  // namespace

// Players stand at a level by its number, and go on to the next one.
void CheckLevels(Container&) {
  int number = 0;
  for (const QVConfigGroup& level : QVConfig::GetNode(LevelsNode).value().Groups()) {
    if (LevelIndexOf(level.Name) != ++number)
      Refuse(level, "",
             "here belongs level " + std::to_string(number) +
                 ": levels are numbered without a gap, and a new one follows the last. To have another level "
                 "at a number, change the \"config\" of the one that is there");
    ExpectPool(level, "reward_id");
  }
}

void CheckBoosters(Container&) { CheckAmounts(BoostersNode, {"Price.booster_amount", "Price.price_amount"}); }

void CheckOutOfMoves(Container&) { CheckAmounts(OutOfMovesNode, {"crystals_to_dispose", "moves_to_add"}); }

}  // namespace lumora
