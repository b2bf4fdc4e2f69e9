#include "puzzle/features/obstacles/runestone.h"

#include "puzzle/core/matching/destruction.h"
#include "puzzle/core/support/loger.h"
#include "puzzle/features/obstacles/enchant_lines.h"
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
  for (auto to : {Top, Left, Right, Bottom}) SendEnchantedLine(results, *Slot(), to);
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

}  // namespace lumora::puzzle
