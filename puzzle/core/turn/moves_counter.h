#pragma once

#include <string>

#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/turn/manager.h"

namespace lumora::puzzle {

// The counter shows how many moves are left, never less than 0.
struct MovesAmountResult {
  bool DisableAnimations;
  int32_t MovesAmount;
  std::string ToString(const ViewResult& timed) const;
};
struct Plus3MovesResult {};

// Counts the moves left and says when they have run out.
class MovesCounterManager : public ManagerComponent {
 public:
  explicit MovesCounterManager(const Match3Level& level);
  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.Moves.MovesCounterManager");
    is.Priority(1000);
    is.Handles<&MovesCounterManager::ProcessSwipeProcessed>();
    is.Handles<&MovesCounterManager::ProcessMovesAmountChanged>();
    is.Handles<&MovesCounterManager::ProcessInit>();
    is.Handles<&MovesCounterManager::ProcessSetMovesAmount>();
  }

  int32_t MovesAmount = 0;  // below 0 when more were taken than there were
  int32_t MovesAmountInitial = 0;

 private:
  void ProcessSwipeProcessed(const SwipeProcessed& event) {
    if (event.IsSuccess) SetMoves(MovesAmount - 1);
  }
  void ProcessMovesAmountChanged(const MovesAmountChangedEvent& event) { SetMoves(MovesAmount + event.Amount); }
  void ProcessSetMovesAmount(const SetMovesAmountEvent& event) { SetMoves(event.Amount); }
  void ProcessInit(const InitEvent& event);
  void SetMoves(int32_t amount);
  void Show(bool disableAnimations);

  bool inited = false;
};

}  // namespace lumora::puzzle
