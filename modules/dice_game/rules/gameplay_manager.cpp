/*
 * Runs the game as pairs of moves: the computer fills a row, then the player rolls, selects and
 * submits, which resets the turn and lets the computer move again. Each roll rewrites the possible
 * scores and drops the selection. The game ends when the player's table is full, and a signal then
 * leaves the level.
 */
#include "modules/dice_game/rules/gameplay_manager.h"

#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/services/container.h"
#include "modules/dice_game/opponents/intelligent_enemy_ai.h"

namespace lumora::yatzy {

void YatzyGameplayManager::Inject(Injector& needs) {
  needs(levelManager);
  needs(random);
  needs(signalBus);
}

void YatzyGameplayManager::Created() {
  constexpr int TargetScore = 230, AllowedError = 10, Seeds = 10000;
  dice = std::make_unique<DiceController>(random);
  enemyAi = std::make_unique<IntelligentEnemyAI>(TargetScore, AllowedError, patterns, random->NextInt(0, Seeds));
  // Needs the dice to exist already, since it clears their flags.
  ResetTurn();
}

void YatzyGameplayManager::Start() {
  Run([this]() -> Routine {
    co_await Seconds(1);
    StartGame();
  });
}

void YatzyGameplayManager::StartGame() {
  isGameStarted = true;
  GameStarted.Fire();
  MakeEnemyTurn();
}

void YatzyGameplayManager::ResetTurn() {
  turnInfo.Reset();
  dice->ResetDice(false, false);
  SelectPattern(nullptr);
}

// --- the player's turn

void YatzyGameplayManager::RollDices() {
  // A purchase leaves at least one roll, so the count below never drops under zero: a bonus goes
  // from 0 to 1 and back to 0, a redo from 3 to 2.
  if (turnInfo.RollsRemained == 0 && !BuyRoll()) return;
  dice->GenerateNewDices();
  --turnInfo.RollsRemained;
  turnInfo.DicesWereRolled = true;

  SelectPattern(nullptr);
  for (const auto& pattern : patterns)
    PossibleScores.UpdateScore(*pattern, pattern->GetScore(dice->Dice, player1.Table()));
  OnPossibleScoresUpdated.Fire(PossibleScores);
  OnDicesHasBeenRolled.Fire();
}

bool YatzyGameplayManager::BuyRoll() {
  // The first purchase of a turn costs 1 and adds a roll. The next costs 5 and resets the turn
  // with this flag, so the one after costs 1 again.
  const bool isRedo = turnInfo.BonusRollUsedInThisTurn;
  const int cost = isRedo ? RedoTurnCost : BonusRollCost;
  if (premiumCurrency < cost) {
    ZemblaLogger::LogError(isRedo ? "Can not redo turn" : "Can not do bonus roll");
    return false;
  }
  premiumCurrency -= cost;
  if (isRedo) {
    turnInfo.Reset();
    // The dice stay shown but none is held, so the roll that follows replaces all five.
    dice->ResetDice(true, false);
    OnRedoTurn.Fire();
  } else {
    ++turnInfo.RollsRemained;
    turnInfo.BonusRollUsedInThisTurn = true;
    BonusRollUsed.Fire();
  }
  return true;
}

const DieHolder& YatzyGameplayManager::InvertHolder(int index) {
  dice->InvertDice(index);
  DiceHoldStateUpdated.Fire();
  return (*dice)[index];
}

void YatzyGameplayManager::SelectPattern(const Pattern* pattern) {
  selectedPattern = pattern;
  OnSelectedPatternChanged.Fire(pattern);
}

void YatzyGameplayManager::TrySubmit() {
  if (!CanSubmit()) throw std::logic_error("can not submit");
  // Taken before ResetTurn sets the selection to null; the object itself lives on in patterns.
  const Pattern& submitted = *selectedPattern;
  player1.SetScore(submitted, submitted.GetScore(dice->Dice, player1.Table()));
  OnSubmit.Fire(submitted);

  ResetTurn();
  DiceHoldStateUpdated.Fire();
  MakeEnemyTurn();
  if (!IsTableFull()) return;
  gameFinished = true;
  OnGameFinished.Fire(true);
  FireEndLevelSignal();
}

// --- the computer's

void YatzyGameplayManager::MakeEnemyTurn() {
  std::optional<EnemyTurn> turn = enemyAi->GetNextTurn();
  if (!turn) return;
  turn->ShuffleDice(*random);
  // Scored against the computer's own table, because jokers depend on the rows it has filled.
  turn->Score = turn->pattern->GetScore(turn->dice, player2.Table());
  player2.SetScore(*turn->pattern, turn->Score);
  OnEnemyMadeTurn.Fire(*turn);
}

// It counts as not failed, whoever has more points.
void YatzyGameplayManager::FireEndLevelSignal() {
  try {
    signalBus->Fire(GameFieldExitFlowParametrizedSignal{
        {levelManager->GetCurrentLevelIndex(), false, levelManager->GetCurrentLevel()}});
  } catch (const std::exception& error) {
    ZemblaLogger::LogError(error);
  }
}

}  // namespace lumora::yatzy
