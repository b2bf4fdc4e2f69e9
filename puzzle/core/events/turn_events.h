#pragma once

#include "puzzle/core/events/event.h"

namespace lumora::puzzle {

// The turn cycle, in the order in which a quiet turn fires these manager events. Each phase answers its start event
// with its completion event, or leaves board events behind: then the chain stops until the view has played them.

struct StartGravityManager : ManagerBaseEvent {};
struct GravityCompletedZudaDer : ManagerBaseEvent {};  // nothing falls any more: the board is stable
struct StartGroupsManager : ManagerBaseEvent {
  bool GroupDestroyed;  // rocket orientations are decided anew
};
struct GroupManagerCompleted : ManagerBaseEvent {};
struct StartHintAndShuffleStateEvent : ManagerBaseEvent {};
struct TryShuffleEvent : ManagerBaseEvent {};
struct ShuffleManagerCompleted : ManagerBaseEvent {
  bool Success;
};
struct HintAndShuffleStateComplete : ManagerBaseEvent {};
struct StartEndGameStateEvent : ManagerBaseEvent {};
struct EndGameStateCompleteEvent : ManagerBaseEvent {};

struct OutOfMovesEvent : ManagerBaseEvent {};  // the moves left reached exactly 0
struct AllTargetsAchievedEvent : ManagerBaseEvent {};
struct AllTargetsAchievedGameBoardEvent : GameBoardBaseEvent {};

struct CheckForHintEvent : ManagerBaseEvent {};
struct HintManagerCompleted : ManagerBaseEvent {
  bool Success;
};

// For managers that some levels add.
struct GameBoardStableEvent : ManagerBaseEvent {};
struct StartGlintStarStateEvent : ManagerBaseEvent {};
struct GlintStarCompletedEvent : ManagerBaseEvent {
  int32_t Delay;
};

// ---- swap-and-match levels ----

struct SwipeProcessed : ManagerBaseEvent {
  bool IsSuccess;  // the swap was kept
};
struct ShuffleSuccessEvent : ManagerBaseEvent {};
struct ShuffleFailedEvent : ManagerBaseEvent {};
struct StartGravityAndMatchingStateEvent : ManagerBaseEvent {};
struct CheckGravityAndChipDestruction : ManagerBaseEvent {};
struct NoGravityAndNoChipDestructionHappened : ManagerBaseEvent {};
struct CheckAnyMatchEvent : ManagerBaseEvent {};
struct AnyMatchResultEvent : ManagerBaseEvent {
  bool IsAnyMatch;
};
struct FindMatchesEvent : ManagerBaseEvent {};
struct MatchingCompleteEvent : ManagerBaseEvent {};
struct GravityAndMatchingStateCompleteEvent : ManagerBaseEvent {};

}  // namespace lumora::puzzle
