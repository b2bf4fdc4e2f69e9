#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "puzzle/core/support/type_id.h"

namespace lumora::puzzle {

class Match3Slot;

// A message of the simulation. It is made by AddEvent of the results and lives until the next turn phase; nobody may
// keep a reference to one for longer.
struct Match3BaseEvent {
  int32_t DispatchTime = 0;  // milliseconds since the phase began
  uint16_t type = 0;
  bool countsForGoals = false;
  Match3BaseEvent* next = nullptr;

  // The event as an E, or null when it is another.
  template <class E>
  const E* As() const {
    return type == EventTypeId<E>() ? static_cast<const E*>(this) : nullptr;
  }
};

// A message to the components of some cells, and after them to the managers that watch it. An event of one's own adds
// its fields and nothing else:
//
//   struct ScoreCalculatedEvent : GameBoardBaseEvent {
//     int ScoreValue;
//   };
//   results.AddEvent<ScoreCalculatedEvent>(Slot(), delay, score);
//
// With `static constexpr bool kCountsForGoals = true;` the level's goals see it too. An OnQueued() of its own runs once
// the cells are known.
struct GameBoardBaseEvent : Match3BaseEvent {
  std::span<Match3Slot* const> AffectedSlots;
  Match3Slot* slot = nullptr;  // the first of them

  std::string ToString() const;  // for logs: its class, its time and its cells
};

// A message between the managers.
struct ManagerBaseEvent : Match3BaseEvent {};

}  // namespace lumora::puzzle
