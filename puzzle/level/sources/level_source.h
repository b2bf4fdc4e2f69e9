#pragma once
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/json.h"
#include "puzzle/core/board/level.h"

// Levels as people write them:
//
//   {
//     "name": "Ore in the hillside",
//     "moves": 22,
//     "goals": {"Red": 20, "GoldenOre": 6},
//     "colours": ["Red", "Blue", "Yellow"],
//     "legend": {"2": "GoldenOre_2", "*": "Bomb", "n": ["ChipRed", "Net"]},
//     "board": [
//       " ooooo ",
//       "o22*22o",
//       "onnnnno"
//     ]
//   }
//
// content/README.md tells every key, and the features and goals that may be named.
namespace lumora::puzzle {

bool IsShortForm(const Json& json);  // this one, even with mistakes, and not a whole level document
// Reads this form, or a whole level document. Throws JsonError, which tells the place and what was expected there.
std::shared_ptr<Match3Level> ReadAnyLevel(const Json& json);
// The same for a level that players get: it must not fix its seed, nor hold what needs swaps.
std::shared_ptr<Match3Level> ReadLevelOfGame(const Json& json);

std::string_view NameOf(const QuestTargetBase& goal);                                  // as "goals" calls it
std::optional<Vec2Int> ReadCell(const Match3GameBoard& board, std::string_view text);  // "3,4", if the board has it

std::vector<std::filesystem::path> LevelsOfGame();  // their files below the project's folder, in their order

// A level by the name of a built-in one, or from a file in either form. Makes it again and again: playing uses it up.
class LevelSource {
 public:
  explicit LevelSource(const std::string& name);  // throws std::runtime_error, which tells what is wrong
  std::shared_ptr<Match3Level> Make(int32_t seed) const;
  std::optional<int32_t> OwnSeed() const { return ownSeed; }  // of a level that begins the same every time

 private:
  std::optional<std::string> builtIn;
  Json document;
  std::optional<int32_t> ownSeed;
};

}  // namespace lumora::puzzle
