#pragma once
#include "base/version.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/content/game_events/runtime_game_event_instance.h"

namespace lumora {

class FormulaCalculator;
class IndependentClock;

// Decides whether the player takes part in a game event, and tells when it is over.
struct GameEventsConditionsEvaluator {
  const IndependentClock& clock;
  DottedVersion applicationVersion;
  const FormulaCalculator& formulaCalculator;
  QVGameEvents::AvailabilityCheck customAvailabilityChecking;  // may be empty

  // True when this call has decided, and written that into the event's record; otherwise an open event is NotAvailable.
  // The end is not looked at.
  bool CheckAvailability(const SharedGameEvent& event, const LoadedGameEvents& gameEvents) const;
  bool IsEventPastDue(const RuntimeGameEventInstance& event) const;  // by the present clock

 private:
  bool IsOpen(const SharedGameEvent& event, const LoadedGameEvents& gameEvents) const;
  bool IsShutOutByARunningEvent(const GameEventTree& tree, const LoadedGameEvents& gameEvents) const;
  bool PassesCustomCheck(const SharedGameEvent& event) const;
};

}  // namespace lumora
