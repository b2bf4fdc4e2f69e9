#pragma once

#include "puzzle/core/board/vec2int.h"
#include "puzzle/core/events/event.h"

namespace lumora::puzzle {

// What special pieces report to the goals of a level. quest_targets.h says which goal counts which event.

struct BubbleRemoved : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  int32_t ChipId = 0;  // the piece that popped it
};
struct CrystalBallRemovedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};
struct DragonCoinCollectedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};
struct DropCollectedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  int32_t Score;
};
struct MagicCarpetRemoved : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  Vec2Int CarpetPosition;
};
struct MagicMirrorRemovedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};
struct RadioActivatedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
  int32_t ChipId = 0;
};
struct RunestoneRemovedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};
struct TorchActivatedEvent : GameBoardBaseEvent {
  static constexpr bool kCountsForGoals = true;
};

}  // namespace lumora::puzzle
