#include "sdk/content/game_events/game_events_conditions_evaluator.h"

#include <algorithm>

#include "sdk/content/formulas/formula_calculator.h"
#include "sdk/content/game_events/qv_game_event.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/time/independent_clock.h"
#include "sdk/core/util/random_utils.h"

namespace lumora {

bool GameEventsConditionsEvaluator::CheckAvailability(const SharedGameEvent& event,
                                                      const LoadedGameEvents& gameEvents) const {
  SerializedGameEventData& record = *event->SerializedData;
  if (IsDecided(record.Participation)) return false;
  if (!IsOpen(event, gameEvents)) {
    record.Participation = ParticipationEnum::NotAvailable;
  } else if (RandomUtils::Float() < event->Tree->Exposure()) {
    record.Enter(clock.ReliableLocalTime());
  } else {
    record.Participation = ParticipationEnum::NotParticipate;
  }
  return IsDecided(record.Participation);
}

bool GameEventsConditionsEvaluator::IsEventPastDue(const RuntimeGameEventInstance& event) const {
  const DateTime now = clock.ReliableUtcTime(), end = event.EndTime();
  return event.RunsByDuration() ? now > end : now >= end;
}

bool GameEventsConditionsEvaluator::IsOpen(const SharedGameEvent& event, const LoadedGameEvents& gameEvents) const {
  const GameEventTree& tree = *event->Tree;
  const auto least = TryParseVersion(tree.MinVersion());
  return clock.ReliableUtcTime() >= tree.StartDate().ToUtc() && (!least || *least <= applicationVersion) &&
         formulaCalculator.IsTrue(*tree.TargetSegment()) && !IsShutOutByARunningEvent(tree, gameEvents) &&
         PassesCustomCheck(event);
}

bool GameEventsConditionsEvaluator::IsShutOutByARunningEvent(const GameEventTree& tree,
                                                             const LoadedGameEvents& gameEvents) const {
  return std::ranges::any_of(gameEvents, [&](const auto& entry) {
    const RuntimeGameEventInstance& other = *entry.second;
    return other.SerializedData->TakesPart() && !other.SerializedData->Finished && other.IsSound() &&
           (tree.Exclusive() || other.Tree->Exclusive());
  });
}

bool GameEventsConditionsEvaluator::PassesCustomCheck(const SharedGameEvent& event) const {
  try {
    return !customAvailabilityChecking || customAvailabilityChecking(QVGameEvent(event));
  } catch (const std::exception& error) {
    QVDebug::Bundles.LogError(
        "GameEventsConditionsEvaluator:: GameEventAvailabilityCustomChecking for event \"{0}\" ({1}) has an error! {2}",
        {event->Tree->Name(), std::to_string(event->Tree->Id), error.what()});
    return false;
  }
}

}  // namespace lumora
