/*
 * Moves a runestone through its stages and makes it send lines of light. Hits, matches and double
 * enchantments end in ProcessAction, the latter two only when the slot of the event has the
 * stone's colour. It sends the lines, raises the stage and, on reaching 4, destroys the piece and
 * adds the event that the goal counts.
 */
#include "puzzle/features/magic/runestone.h"

#include <fmt/format.h>

#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/features/features.h"
#include "puzzle/features/magic/enchant_lines.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

void RunestoneComponent::Describe(ComponentClass& is) {
  is.Named("M3C.GameplayFeatures.Runestone.RunestoneComponent");
  is.Handles<&RunestoneComponent::ProcessInit>();
  is.Handles<&RunestoneComponent::ProcessSuccessMatch>();
  is.Handles<&RunestoneComponent::ProcessDoubleEnchanted>();
  is.Handles<&RunestoneComponent::ProcessChipDestroyAttempt>();
  is.Key<&RunestoneComponent::MatchingType>("MatchingType");
  is.Key<&RunestoneComponent::Stage>("Stage");
}

std::string RunestoneComponent::ToString() const {
  return "MatchingType: " + std::string(puzzle::ToString(MatchingType));
}

void RunestoneComponent::ProcessInit(GameBoardResults&, const InitEvent&) {
  if (MatchingType != ChipMatching::Orange && MatchingType != ChipMatching::Purple) {
    GameBoard()->Loger.LogError(
        "Incorrect matching type for runestone\nOnly orange and purple types are supported/nFallback to Purple");
    // The stone goes on as a purple one, and its spreader is set up either way.
    MatchingType = ChipMatching::Purple;
  }
  spreader.Spread(*this);
}

void RunestoneComponent::ProcessSuccessMatch(GameBoardResults& results, const SuccessMatchTriggeredEvent& event) {
  if (ColourAt(event.InnerEvent->slot) == MatchingType) ProcessAction(results);
}

void RunestoneComponent::ProcessDoubleEnchanted(GameBoardResults& results, const DoubleEnchantedTriggeredEvent& event) {
  if (ColourAt(event.InnerEvent->slot) == MatchingType) ProcessAction(results);
}

void RunestoneComponent::ProcessAction(GameBoardResults& results) {
  if (!isActive) return;
  using enum EnchantedLine::Direction;
  // Sent before the stage is looked at, so the last step sends lines too. A stone on the bottom
  // row shows only three.
  for (auto to : {Top, Left, Right, Bottom}) SendEnchantedLine(results, *Slot(), to);
  // Only exactly 4 collects, so a stone has to start below that: from 1 it takes three actions,
  // from 3 just one.
  if (++Stage != 4) {
    results.AddViewResult(RunestoneNextStageViewResult{Slot()->Pos});
    return;
  }
  isActive = false;
  spreader.Clear();
  DestroyLockedPiece(results, *Chip());
  results.AddEvent<RunestoneRemovedEvent>(Slot(), 0);
  results.AddViewResult(CollectRunestoneViewResult{Slot()->Pos});
}

void DefineRunestone(PieceDefinitions& pieces) {
  pieces.Components<RunestoneComponent>();
  // Two colours by three stages make six features.
  for (ChipMatching colour : {ChipMatching::Orange, ChipMatching::Purple})
    for (int stage = 1; stage <= 3; ++stage)
      pieces.Feature(fmt::format("Runestone_{}_{}", ToString(colour), stage))
          .With(Make<RunestoneComponent>(colour, stage))
          .With(LockedPiece());
  pieces.Goal<RunestoneCollectedTarget>().Needs<RunestoneComponent>();
}

}  // namespace lumora::puzzle
