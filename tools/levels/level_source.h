#pragma once
#include <memory>

#include "base/json.h"
#include "puzzle/core/level.h"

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

// Reads this form, or a whole level document. Throws JsonError, which tells the place and what was expected there.
std::shared_ptr<Match3Level> ReadAnyLevel(const Json& json);

}  // namespace lumora::puzzle
