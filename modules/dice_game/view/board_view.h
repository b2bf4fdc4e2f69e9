#pragma once
#include <memory>

#include "engine/services/container.h"
#include "modules/dice_game/view/buttons.h"
#include "modules/dice_game/view/die_views.h"
#include "modules/dice_game/view/pattern_views.h"

namespace lumora::yatzy {

// The player's dice and the buttons below them. Nothing on its object can be pressed before the game starts.
class YatzyGameViewManager final : public Component {
 public:
  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override { needs(gameplayManager); }
  void Start() override;

 private:
  void ListenToButtons();
  void ListenToGame();
  void Roll();
  void LetPlay(bool may);
  void UpdateButtons();
  void UpdateDice();
  void UpdateBudget();

  std::shared_ptr<YatzyGameplayManager> gameplayManager;
  Ref<Object> allDiceLockedWarning;
  Ref<CanvasGroup> bottomButtonsCanvasGroup;
  Ref<DiceHolderViewManager> diceHolderViewManager;
  Ref<RollButton> rollButton;
  Ref<BonusRollButton> bonusRollButton;
  Ref<RestartTurnButton> restartTurnButton;
  Ref<SubmitButton> submitButton;
  Ref<Text> bonusRollsView;  // what is left of the game's budget
  Routines::Handle locking;
};

}  // namespace lumora::yatzy
