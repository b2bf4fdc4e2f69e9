#pragma once
#include <memory>
#include <optional>
#include <string>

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
// On the board a blank is a hole and "o" a piece of any of the colours, which also fall in from above each column. The
// legend explains all other letters with features of the catalogue (puzzle/level/default_features.cpp); one that only
// changes the cell, as a net does, gets a piece of any colour. Goals are colours, or the names of quest targets without
// their ending: "Crate" for CrateCollectedTarget. "seed" makes the level begin the same every time, "boosters" lists
// those that may be offered before the first move, and "version" counts what was changed once players had the level.
namespace lumora::puzzle {

bool IsShortForm(const Json& json);  // this one, even with mistakes, and not a whole level document
// Reads this form, or a whole level document. Throws JsonError, which tells the place and what was expected there.
std::shared_ptr<Match3Level> ReadAnyLevel(const Json& json);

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
