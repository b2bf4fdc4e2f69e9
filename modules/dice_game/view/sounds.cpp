/*
 * Plays the music and sounds of the dice game as its events come. Start makes all the
 * subscriptions, and the handlers that have a choice read the game's state at that moment.
 */
#include "modules/dice_game/view/sounds.h"

#include "engine/services/container.h"
#include "framework/contracts/services.h"

namespace lumora::yatzy {

void DiceGameSounds::Inject(Injector& needs) {
  needs(gameplayManager);
  needs(audioManager);
  needs(signalBus);
}

void DiceGameSounds::Start() {
  // Instead of the puzzle's, which begins with the same signal.
  Keep(signalBus->On<OnLoadingCompleteSignal>([this](auto&) { audioManager->FadeInMusic("DiceGame"); }));
  const auto play = [this](const char* key) { return [this, key](auto&&...) { audioManager->PlaySound(key); }; };
  YatzyGameplayManager& game = *gameplayManager;
  Keep(game.OnDicesHasBeenRolled.On(play("Dice_Roll")));
  Keep(game.DiceHoldStateUpdated.On([this] {
    if (gameplayManager->Turn().DicesWereRolled) audioManager->PlaySound("Dice_Hold");
  }));
  Keep(game.OnSubmit.On([this](const Pattern& pattern) {
    // A pattern entered for 0 points counts as scratched.
    const bool hasScored = gameplayManager->player1.Table().GetScore(pattern) > 0;
    audioManager->PlaySound(hasScored ? "Dice_Score" : "Dice_Scratch");
  }));
  Keep(
      game.player1.UpperBonus.CompletedChanged.On([this, wasCompleted = false](const UpperSectionBonus& bonus) mutable {
        // The exchange stores the new state before the right-hand side reads it, so only a change
        // from false to true is heard.
        if (!std::exchange(wasCompleted, bonus.IsCompleted()) && wasCompleted) audioManager->PlaySound("Dice_Bonus");
      }));
}

}  // namespace lumora::yatzy
