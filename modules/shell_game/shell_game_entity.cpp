/*
 * Holds the numbers a shell game is played by, reads them from the configuration and judges
 * whether they make a playable game. Map only asks that all values are there; whether they fit
 * together is for FindMistake, which callers ask separately. It tells the first mistake it meets.
 */
#include "modules/shell_game/shell_game_entity.h"

#include <algorithm>

#include "sdk/content/config/qv_config.h"

namespace lumora::shell_game {

std::optional<ShellGameEntity::Mistake> ShellGameEntity::FindMistake() const {
  // Rows below 1 count as no chests, or -2 rows of -3 columns would pass as 6. The product is made
  // in 64 bits, so large values cannot overflow.
  const int64_t chests = ChestRows < 1 ? 0 : int64_t{ChestRows} * ChestColumns;
  if (chests < 2) return {{"chest_rows", "it needs two chests or more"}};
  if (chests > 100) return {{"chest_rows", "nobody can keep an eye on more than a hundred chests"}};
  if (ChestWithRewards < 1 || ChestWithRewards >= chests)
    return {{"chest_with_rewards", "one of its chests or more must hold a reward, and one or more must not"}};
  if (MissesAmount < 1) return {{"misses_amount", "one miss or more must end it"}};
  constexpr float Frame = 0.02f;  // a swap takes at least one
  // Twenty swaps of 0.001 and 0.13 seconds come to 20 * 0.151 = 3.02. The frame bounds the number
  // of swaps even if both times are 0.
  if (static_cast<float>(std::max(SwapsAmount, 1)) * (SwapDelay + SwapDuration + Frame) > 60)
    return {{"swaps_amount", "the player would wait more than a minute for the swaps"}};
  return {};
}

void ShellGameEntity::Describe(Fields& fields) {
  fields("ChestRows", ChestRows);
  fields("ChestColumns", ChestColumns);
  fields("ChestWithRewards", ChestWithRewards);
  fields("MissesAmount", MissesAmount);
  fields("SwapsAmount", SwapsAmount);
  fields("SwapDelay", SwapDelay);
  fields("SwapDuration", SwapDuration);
}

std::shared_ptr<ShellGameEntity> ShellGameMapper::Map(const QVConfigGroup& group) {
  const auto rows = group.TryGetInt("chest_rows"), columns = group.TryGetInt("chest_columns"),
             rewards = group.TryGetInt("chest_with_rewards"), misses = group.TryGetInt("misses_amount"),
             swaps = group.TryGetInt("swaps_amount");
  const auto delay = group.TryGetDouble("swap_delay"), duration = group.TryGetDouble("swap_duration");
  if (!rows || !columns || !rewards || !misses || !swaps || !delay || !duration) return nullptr;
  // The values go in by position, so their order must stay that of the fields.
  return std::make_shared<ShellGameEntity>(ShellGameEntity{*rows, *columns, *rewards, *misses, *swaps,
                                                           static_cast<float>(*delay), static_cast<float>(*duration)});
}

}  // namespace lumora::shell_game
