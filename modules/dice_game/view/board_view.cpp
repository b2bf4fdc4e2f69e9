/*
 * Connects the player's dice and buttons with the game. Presses go to gameplayManager; its events
 * come back and redraw the parts concerned, with values read afresh from the game. Two canvas
 * groups hold input back: the one on its own object until GameStarted, the one of the bottom
 * buttons while the dice tumble.
 */
#include "modules/dice_game/view/board_view.h"

namespace lumora::yatzy {

void YatzyGameViewManager::Describe(Fields& fields) {
  fields("allDiceLockedWarning", allDiceLockedWarning);
  fields("bottomButtonsCanvasGroup", bottomButtonsCanvasGroup);
  fields("diceHolderViewManager", diceHolderViewManager);
  fields("rollButton", rollButton);
  fields("bonusRollButton", bonusRollButton);
  fields("restartTurnButton", restartTurnButton);
  fields("submitButton", submitButton);
  fields("bonusRollsView", bonusRollsView);
}

void YatzyGameViewManager::Start() {
  ListenToButtons();
  ListenToGame();
  UpdateBudget();
  // This first UpdateDice also makes the dice views, which RollNewIcons later reaches by index.
  UpdateDice();
  UpdateButtons();
  LetPlay(false);
}

void YatzyGameViewManager::ListenToButtons() {
  Keep(submitButton->button->onClick.On([this] { gameplayManager->TrySubmit(); }));
  // One handler for all three: RollDices is not told which was pressed and has to go by the state
  // of the game.
  for (const auto& button : {rollButton->button, bonusRollButton->button, restartTurnButton->button})
    Keep(button->onClick.On([this] { Roll(); }));
  Keep(diceHolderViewManager->OnDieHolderClick.On([this](int index) { gameplayManager->InvertHolder(index); }));
}

void YatzyGameViewManager::ListenToGame() {
  YatzyGameplayManager& game = *gameplayManager;
  Keep(game.GameStarted.On([this] { LetPlay(true); }));
  Keep(game.OnSelectedPatternChanged.On([this](const Pattern*) { UpdateButtons(); }));
  Keep(game.OnSubmit.On([this](const Pattern&) { UpdateDice(), UpdateButtons(); }));
  for (Event<>* const purchase : {&game.BonusRollUsed, &game.OnRedoTurn})
    Keep(purchase->On([this] { UpdateBudget(), UpdateButtons(); }));
  Keep(game.DiceHoldStateUpdated.On([this] { UpdateDice(), UpdateButtons(); }));
  Keep(game.OnDicesHasBeenRolled.On([this] {
    // New faces first, then the tumble that covers them until it ends.
    UpdateDice();
    diceHolderViewManager->RollNewIcons(gameplayManager->DiceOnTable().CurrentDice);
  }));
}

void YatzyGameViewManager::Roll() {
  // The longest time a die takes in DieHolderView::Tumble, so the buttons stay locked until about
  // when the last one lands.
  constexpr double DiceTumble = 0.65;
  gameplayManager->RollDices();
  // An earlier lock still waiting would free the buttons in the middle of this roll.
  locking.Stop();
  locking = Run([this]() -> Routine {
    bottomButtonsCanvasGroup->interactable = false;
    co_await Seconds(DiceTumble);
    bottomButtonsCanvasGroup->interactable = true;
  });
}

void YatzyGameViewManager::LetPlay(bool may) {
  // The group is added if the object has none, so the content need not provide it.
  auto& group = Owner().GetOrAdd<CanvasGroup>();
  group.interactable = group.takesTouches = may;
}

void YatzyGameViewManager::UpdateButtons() {
  const TurnInfo& turn = gameplayManager->Turn();
  const bool canRoll = gameplayManager->CanRoll();
  rollButton->UpdateView(turn, canRoll);
  const int budget = gameplayManager->PremiumCurrency();
  // A budget equal to the cost is enough.
  bonusRollButton->UpdateView(turn, canRoll, budget >= YatzyGameplayManager::BonusRollCost);
  restartTurnButton->UpdateView(turn, budget >= YatzyGameplayManager::RedoTurnCost);
  submitButton->Owner().SetActive(turn.DicesWereRolled);
  submitButton->SetInteractable(gameplayManager->CanSubmit());
}

void YatzyGameViewManager::UpdateDice() {
  const DiceController& dice = gameplayManager->DiceOnTable();
  diceHolderViewManager->UpdateView(dice.CurrentDice);
  allDiceLockedWarning->SetActive(dice.AreAllDiceLocked());
}

void YatzyGameViewManager::UpdateBudget() { bonusRollsView->text = std::to_string(gameplayManager->PremiumCurrency()); }

}  // namespace lumora::yatzy
