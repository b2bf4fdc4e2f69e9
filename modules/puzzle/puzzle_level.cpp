/*
 * Gives the number stored with the board, and 0 for a null level too.
 */
#include "modules/puzzle/puzzle_level.h"

#include "puzzle/core/board/level.h"

namespace lumora {

int LevelNumberOf(const Level& level) {
  const auto puzzle = PuzzleLevel(level);
  return puzzle ? puzzle->Match3Level->LevelNumber : 0;
}

}  // namespace lumora
