#pragma once

#include "puzzle/core/events/events.h"
#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/matching/move_finders.h"
#include "puzzle/core/turn/manager.h"

namespace lumora::puzzle {

class Match3Core;

// Gives a core the twelve managers of a tile-tap level and what they need, except the IChipFactory.
void RegisterTileTapManagers(Match3Core& core);

// Leads a turn from one phase to the next: gravity and refill until the board is still, then the groups, the search for
// a move, and the end of the game.
class GameStateManager : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.GameState.GameStateManager");
    is.Priority(100500);
    is.Handles<&GameStateManager::ProcessGameBoardFinished>();
    is.Handles<&GameStateManager::ProcessGravityCompleted>();
    is.Handles<&GameStateManager::ProcessGroupsCompleted>();
    is.Handles<&GameStateManager::ProcessHintAndShuffleComplete>();
    is.Handles<&GameStateManager::ProcessChipDestroyed>();
    is.Handles<&GameStateManager::ProcessShuffleCompleted>();
  }

 private:
  void ProcessGameBoardFinished(const GameBoardProcessFinishedEvent&) { Queue<StartGravityManager>(); }
  void ProcessGravityCompleted(const GravityCompletedZudaDer&) {
    Queue<StartGroupsManager>(groupDestroyed || firstPass || shuffleApplied);
    groupDestroyed = firstPass = shuffleApplied = false;
  }
  void ProcessGroupsCompleted(const GroupManagerCompleted&) { Queue<StartHintAndShuffleStateEvent>(); }
  void ProcessHintAndShuffleComplete(const HintAndShuffleStateComplete&) { Queue<StartEndGameStateEvent>(); }
  void ProcessChipDestroyed(const ChipDestroyedEvent&) { groupDestroyed = true; }
  void ProcessShuffleCompleted(const ShuffleManagerCompleted& event) { shuffleApplied = event.Success; }

  // Since the board was last stable:
  bool firstPass = true;
  bool groupDestroyed = false;
  bool shuffleApplied = false;
};

// Asks for shuffles until the player has a move.
class HintAndShuffleState : public ManagerComponent {
 public:
  explicit HintAndShuffleState(ZudaDerAnyMoveFinder& finder) : anyMoveFinder(finder) {}
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.GameState.HintAndShuffleState");
    is.Priority(100500);
    is.Handles<&HintAndShuffleState::ProcessStart>();
    is.Handles<&HintAndShuffleState::ProcessShuffleManagerCompletedEvent>();
  }

 private:
  void ProcessStart(const StartHintAndShuffleStateEvent&) { LookForMove(); }
  void ProcessShuffleManagerCompletedEvent(const ShuffleManagerCompleted& event) {
    event.Success ? LookForMove() : Queue<HintAndShuffleStateComplete>();
  }
  void LookForMove() {
    anyMoveFinder.IsThereAnyMove() ? Queue<HintAndShuffleStateComplete>() : Queue<TryShuffleEvent>();
  }

  ZudaDerAnyMoveFinder& anyMoveFinder;
};

// In place of GameStateManager in tutorials: the board is never shuffled.
class GameStateTutorialManager : public ManagerComponent {
 public:
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.GameState.GameStateTutorialManager");
    is.Handles<&GameStateTutorialManager::ProcessGameBoardFinished>();
    is.Handles<&GameStateTutorialManager::ProcessGravityCompleted>();
    is.Handles<&GameStateTutorialManager::ProcessGroupsCompleted>();
    is.Handles<&GameStateTutorialManager::ProcessChipDestroyed>();
  }

 private:
  void ProcessGameBoardFinished(const GameBoardProcessFinishedEvent&) { Queue<StartGravityManager>(); }
  void ProcessGravityCompleted(const GravityCompletedZudaDer&) { Queue<StartGroupsManager>(groupDestroyed); }
  void ProcessGroupsCompleted(const GroupManagerCompleted&) { Queue<StartEndGameStateEvent>(); }
  void ProcessChipDestroyed(const ChipDestroyedEvent&) { groupDestroyed = true; }
  bool groupDestroyed = false;
};

// The same part in swap-and-match levels: destruction and gravity, then matches, until there are none.
class GravityAndMatchingState : public ManagerComponent {
 public:
  static constexpr int PRIORITY = 100500;
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.GameState.GravityAndMatchingState");
    is.Priority(PRIORITY);
    is.Handles<&GravityAndMatchingState::ProcessStart>();
    is.Handles<&GravityAndMatchingState::ProcessNothingHappened>();
    is.Handles<&GravityAndMatchingState::ProcessAnyMatchResult>();
  }

 private:
  void ProcessStart(const StartGravityAndMatchingStateEvent&) { Queue<CheckGravityAndChipDestruction>(); }
  void ProcessNothingHappened(const NoGravityAndNoChipDestructionHappened&) { Queue<CheckAnyMatchEvent>(); }
  void ProcessAnyMatchResult(const AnyMatchResultEvent& event) {
    event.IsAnyMatch ? Queue<FindMatchesEvent>() : Queue<GravityAndMatchingStateCompleteEvent>();
  }
};

}  // namespace lumora::puzzle
