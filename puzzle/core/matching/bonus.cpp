/*
 * Makes a piece's destruction set off its bonus: the activator answers ChipDestroyedEvent with an
 * ActivateBonusEvent for the same cell, and the bonus runs MainAction before it adds its view
 * result.
 */
#include "puzzle/core/matching/bonus.h"

namespace lumora::puzzle {

void BonusComponent::ProcessActivateBonusEvent(GameBoardResults& results, const ActivateBonusEvent&) {
  if (isActivated) return;
  // Further activation events find this set and do nothing.
  isActivated = true;
  MainAction(results);
  AddActivationResult(results);
}

void BonusComponent::AddActivationResult(GameBoardResults& results) {
  results.AddViewResult(ActivateBonusViewResult{Slot()->Pos, &Class(), ChipComponentsTypes()});
}

std::vector<const ComponentClass*> BonusComponent::ChipComponentsTypes() const {
  auto classes = Chip()->GetMakeup().Classes();
  return {classes.begin(), classes.end()};
}

void BonusActivatorComponent::ProcessChipDestroyedEvent(GameBoardResults& results, const ChipDestroyedEvent&) {
  results.AddEvent<ActivateBonusEvent>(Slot(), 0);
}

}  // namespace lumora::puzzle
