/*
 * Shows the buttons under the dice to fit the turn. With RollsRemained above 0 the roll button
 * stands there; at 0 it is the bonus button until BonusRollUsedInThisTurn is set, and the restart
 * button from then on. The submit button shows one of two objects, depending on whether it may be
 * used.
 */
#include "modules/dice_game/view/buttons.h"

namespace lumora::yatzy {

void RollsIndicator::UpdateView(int rolls) {
  const Color used{0.5f, 0.5f, 0.5f, 1};
  // With rolls at 2 and three tokens, the first two take the default color and the third turns
  // grey.
  for (size_t i = 0; i < tokens.size(); ++i) tokens[i]->color = static_cast<int>(i) < rolls ? Color() : used;
}

void RollButton::Describe(Fields& fields) {
  fields("button", button);
  fields("rollsIndicator", rollsIndicator);
}

void RollButton::UpdateView(const TurnInfo& turn, bool canRoll) {
  button->Owner().SetActive(turn.RollsRemained > 0);
  button->interactable = canRoll;
  rollsIndicator->UpdateView(turn.RollsRemained);
}

// As one that is switched off, for the game will refuse.
static void LookAffordable(const Button& button, bool canPay) {
  button.Owner().Get<Image>()->color = canPay ? Color() : button.disabledColor;
}

void BonusRollButton::UpdateView(const TurnInfo& turn, bool canRoll, bool canPay) {
  button->interactable = canRoll;
  // Only the color tells that the budget is short; the button can still be pressed if canRoll
  // holds.
  LookAffordable(*button, canPay);
  button->Owner().SetActive(turn.RollsRemained == 0 && !turn.BonusRollUsedInThisTurn);
}

void RestartTurnButton::UpdateView(const TurnInfo& turn, bool canPay) {
  LookAffordable(*button, canPay);
  button->Owner().SetActive(turn.RollsRemained == 0 && turn.BonusRollUsedInThisTurn);
}

void SubmitButton::Describe(Fields& fields) {
  fields("button", button);
  fields("activeButton", activeButton);
  fields("disabledButton", disabledButton);
}

void SubmitButton::SetInteractable(bool interactable) {
  activeButton->SetActive(interactable);
  disabledButton->SetActive(!interactable);
}

}  // namespace lumora::yatzy
