#pragma once
#include <memory>

#include "engine/objects/object.h"
#include "engine/services/signals.h"
#include "framework/contracts/levels.h"
#include "modules/dice_game/opponents/enemy_ai.h"
#include "modules/dice_game/rules/player.h"

namespace lumora::yatzy {

// A game of thirteen turns against the computer, which always moves first. In each turn the player rolls, holds dice
// and rolls again, then fills one row. It begins a second after its scene, and its end leaves the level.
class YatzyGameplayManager final : public Component {
 public:
  static constexpr int RedoTurnCost = 5, BonusRollCost = 1, StartBudget = 25;

  Event<> GameStarted;
  Event<const PatternsTable&> OnPossibleScoresUpdated;
  Event<const Pattern*> OnSelectedPatternChanged;  // null: none
  Event<const Pattern&> OnSubmit;
  Event<> OnDicesHasBeenRolled;
  Event<const EnemyTurn&> OnEnemyMadeTurn;
  Event<bool> OnGameFinished;
  Event<> BonusRollUsed, OnRedoTurn, DiceHoldStateUpdated;

  // --- what the player does
  // With no roll left it buys one; after that, a new start of the turn.
  void RollDices();
  const DieHolder& InvertHolder(int index);
  void SelectPattern(const Pattern* pattern);
  void TrySubmit();  // throws unless CanSubmit()

  // --- how the game stands
  bool CanSubmit() const { return selectedPattern && turnInfo.DicesWereRolled; }
  bool CanRoll() const { return !IsTableFull() && !dice->AreAllDiceLocked(); }
  bool IsStarted() const { return isGameStarted; }
  bool IsFinished() const { return gameFinished; }
  const Pattern* SelectedPattern() const { return selectedPattern; }
  const TurnInfo& Turn() const { return turnInfo; }
  const DiceController& DiceOnTable() const { return *dice; }
  int PremiumCurrency() const { return premiumCurrency; }  // for bonus rolls and redos; of this game alone

  const Patterns patterns = GetPatterns();
  Player player1, player2;  // the player, the computer
  PatternsTable PossibleScores;

  void Describe(Fields&) override {}
  void Inject(Injector& needs) override;
  void Created() override;
  void Start() override;

 private:
  bool IsTableFull() const { return player1.Table().TotalRecords() == patterns.size(); }
  void StartGame();
  void ResetTurn();
  bool BuyRoll();
  void MakeEnemyTurn();
  void FireEndLevelSignal();

  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<IRandomManager> random;
  std::shared_ptr<SignalBus> signalBus;
  std::unique_ptr<DiceController> dice;
  std::unique_ptr<EnemyAI> enemyAi;
  const Pattern* selectedPattern = nullptr;
  TurnInfo turnInfo;
  int premiumCurrency = StartBudget;
  bool isGameStarted = false, gameFinished = false;
};

}  // namespace lumora::yatzy
