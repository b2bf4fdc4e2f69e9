#pragma once

#include <memory>
#include <span>
#include <string>

#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/turn/manager.h"
#include "puzzle/core/turn/moves_counter.h"
#include "puzzle/core/turn/quests.h"

namespace lumora::puzzle {

// ---- what the view sees ----

using TargetList = std::span<const std::shared_ptr<QuestTargetBase>>;

struct VictoryAnimationResult {
  TargetList QuestTargets;
  int32_t MovesAvailable;
  int32_t MovesTaken;
  std::string ToString(const ViewResult& timed) const;
};
struct LoseGameResult {
  std::string ToString(const ViewResult& timed) const;
};
struct DownscaleFieldViewResult {
  bool IsShuffle;
};
struct EndGamePopupViewResult {
  int32_t MovesAvailable;
  int32_t MovesTaken;
  TargetList QuestTargets;
  std::string ToString(const ViewResult& timed) const;
};

// Decides, each time the board has become stable, whether the level is over: won, lost because no shuffle helps, or out
// of moves. Moves that are added later reopen it.
class EndGameState : public ManagerComponent {
 public:
  EndGameState(QuestManager& quests, MovesCounterManager& moves) : questManager(quests), moves(moves) {}
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.EndGame.EndGameState");
    is.Priority(100500);
    is.Handles<&EndGameState::ProcessOutOfMovesEvent>();
    is.Handles<&EndGameState::OnAddMovesHandler>();
    is.Handles<&EndGameState::ProcessAllTargetsAchievedEvent>();
    is.Handles<&EndGameState::ProcessAllTargetsAchievedGameboardEvent>();
    is.Handles<&EndGameState::ProcessStartEndGameStateEvent>();
    is.Handles<&EndGameState::ProcessShuffleManagerCompletedEvent>();
  }

  bool GameFinished() const { return gameFinished || isShuffleFailed; }  // won, out of moves, or stuck

 private:
  void ProcessOutOfMovesEvent(const OutOfMovesEvent&) { outOfMoves = true; }
  void OnAddMovesHandler(const MovesAmountChangedEvent& event) {
    if (event.Amount > 0) gameFinished = outOfMoves = false;
  }
  void ProcessAllTargetsAchievedEvent(const AllTargetsAchievedEvent&) { allTargetReached = true; }
  void ProcessAllTargetsAchievedGameboardEvent(const AllTargetsAchievedGameBoardEvent&) { allTargetReached = true; }
  void ProcessStartEndGameStateEvent(const StartEndGameStateEvent& event);
  void ProcessShuffleManagerCompletedEvent(const ShuffleManagerCompleted& event) {
    isShuffleFailed = !event.Success;
    onStepShuffle = moves.MovesAmount;
  }

  QuestManager& questManager;
  MovesCounterManager& moves;
  bool allTargetReached = false;
  bool gameFinished = false;
  bool outOfMoves = false;
  bool isShuffleFailed = false;
  int32_t onStepShuffle = -1;  // the moves left at the last shuffle
};

}  // namespace lumora::puzzle
