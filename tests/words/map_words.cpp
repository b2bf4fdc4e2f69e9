#include "game/game.h"
#include "puzzle/level/sources/level_source.h"
#include "tests/players/map_player.h"
#include "tests/runs/game_run.h"
#include "tests/words/words.h"

namespace lumora {

std::span<const Word> MapWords() {
  using Run = GameRun&;
  using With = const Blanks&;
  static constexpr Word All[] = {
      {"level NUMBER is WORD", "on the map: locked, open, new or passed",
       [](Run run, With with) {
         MapPlayer(run.GetPlayer(), run.GetGame().world).SeeLevel(with.Number(), with.Text(1));
       }},
      {"tap level NUMBER", "its button on the map, once it holds still",
       [](Run run, With with) { MapPlayer(run.GetPlayer(), run.GetGame().world).TapLevel(with.Number()); }},
      {"tap the last level", "of the game",
       [](Run run, With) {
         MapPlayer(run.GetPlayer(), run.GetGame().world).TapLevel(static_cast<int>(puzzle::LevelsOfGame().size()));
       }},
  };
  return All;
}

}  // namespace lumora
