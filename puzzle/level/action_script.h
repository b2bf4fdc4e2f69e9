#pragma once

#include <memory>
#include <vector>

#include "base/json.h"
#include "puzzle/core/events/action.h"

// Actions as JSON: what replays store, what `./play --level` prints and what tutorials play. Each names its class:
//
//   [{"$type": "M3C.Actions.ChipClickAction, Zembla-Modules-PuzzleCore", "Coord": {"X": 2, "Y": 0}},
//    {"$type": "AddMovesAction", "delta": 5}]                       // written by hand, the last name is enough
//
// A new kind of action is one line in the table of action_script.cpp.
namespace lumora::puzzle {

using Actions = std::vector<std::shared_ptr<IAction>>;

// Throws JsonError, which tells line and column, for anything that is not a list of whole actions.
Actions ReadActions(const Json& script);
// Throws std::invalid_argument for an action of a class that the table does not have.
Json WriteActions(const Actions& actions);

}  // namespace lumora::puzzle
