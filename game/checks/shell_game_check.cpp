/*
 * Turns the settings into a ShellGameEntity, whose FindMistake judges them, and looks through a
 * pool for rewards that are no items.
 */
#include "game/checks/shell_game_check.h"

#include "modules/shell_game/shell_game_entity.h"

namespace lumora {

void CheckShellGame(const Json& config) {
  const auto number = [&](const char* key) { return static_cast<int>(config.At(key).Int()); };
  // The order of the fields counts: five whole numbers stand in a row, and two swapped ones would
  // still compile.
  const shell_game::ShellGameEntity game{number("chest_rows"),
                                         number("chest_columns"),
                                         number("chest_with_rewards"),
                                         number("misses_amount"),
                                         number("swaps_amount"),
                                         config.At("swap_delay").Float(),
                                         config.At("swap_duration").Float()};
  // The entity names the key at fault, which leads back to the place in the document.
  if (const auto mistake = game.FindMistake()) config.At(mistake->key).Fail(mistake->reason);
}

void CheckShellGamePool(const Json& pool) {
  for (const auto& [name, reward] : pool.Members())
    if (!reward.Find("Item")) reward.Fail("a mini-game pays nothing but items");
}

}  // namespace lumora
