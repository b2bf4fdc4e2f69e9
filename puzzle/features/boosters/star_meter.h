#pragma once

#include <optional>

#include "puzzle/core/events/turn_events.h"
#include "puzzle/core/turn/manager.h"

namespace lumora::puzzle {

// ---- what the view sees ----

struct GlintStarMeterChangedViewResult {
  int32_t Percents;
};
struct RotateStarViewResult {};
// A star flies to this piece.
struct ShootGlintStarViewResult {
  Vec2Int TargetSlotPos;
};

// The star meter of swap-and-match levels. Matches fill it, those of a cascade more; once full, it enchants up to five
// pieces in the star phase of the turn.
class GlintStarManager : public ManagerComponent {
 public:
  static constexpr int starBurst = 750;  // ms until the first star flies
  static constexpr int starFly = 400;    // ms that a star flies

  enum class State { WaitingForSuccessMatchEvent, WaitingForProcessFinishedEvent, WaitingForStableEvent };

  static void Describe(ComponentClass& is) {
    is.Named("M3C.Managers.GlintStarManager");
    is.Priority(1000);
    is.Handles<&GlintStarManager::ProcessGameBoardFinished>();
    is.Handles<&GlintStarManager::ProcessStartStarState>();
    is.Handles<&GlintStarManager::ProcessSuccessMatch>();
  }

  int32_t Percents() const { return percents; }
  bool IsReadyToShoot() const { return percents > 99; }

 private:
  void ProcessSuccessMatch(const SuccessMatchEvent& event);
  void ProcessGameBoardFinished(const GameBoardProcessFinishedEvent& event);
  void ProcessStartStarState(const StartGlintStarStateEvent& event);
  void SetPercents(int32_t value);
  int32_t CalculateAdditionalCascadePoints() const { return state == State::WaitingForStableEvent ? 3 : 0; }
  int32_t EnchantPieces();  // returns how long the show takes
  std::vector<Match3Slot*> GetEnchantedComponents() const;

  std::optional<int32_t> lastMatch;  // the match counted last
  int32_t percents = 0;
  State state = State::WaitingForSuccessMatchEvent;
};

}  // namespace lumora::puzzle
