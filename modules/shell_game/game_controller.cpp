/*
 * Leads a game from the first showing of the rewards to the telling of its outcome. The board's
 * events drive it: rewards shown starts the shuffle, the end of the shuffle opens the chests to
 * picks, and the end of the last click animation shows all rewards for good. SelectChest only
 * marks the game as ready to finish; ShowRewards then settles the result and schedules its
 * telling.
 */
#include "modules/shell_game/game_controller.h"

namespace lumora::shell_game {

void GameControllerSettings::Describe(Fields& fields) {
  fields("ShouldStartOnInitialization", ShouldStartOnInitialization);
  fields("ShouldRestartOnFinish", ShouldRestartOnFinish);
  fields("DelayAfterWin", DelayAfterWin);
  fields("DelayAfterLoose", DelayAfterLoose);
}

void GameController::Inject(Injector& needs) {
  needs(game);
  needs(settings);
  needs(board);
  needs(asyncProcessor);
  needs(signalBus);
}

void GameController::Initialize() {
  // The maximum is stored before the event is fired, so a listener reads both numbers correctly.
  SetLivesCount(livesCountMax = game->MissesAmount);
  SetRewardsCount(rewardsCountMax = game->ChestWithRewards);
  hearing.push_back(board->RewardsShown.On([this] {
    // At the end of a game the rewards are shown too, and no shuffle may follow.
    if (isReadyToFinish) return;
    SetState(State::Shuffle);
    board->Shuffle();
  }));
  hearing.push_back(board->Shuffled.On([this] { SetState(State::WaitForInput); }));
  hearing.push_back(board->ChestClicked.On([this](IChest& chest) { SelectChest(chest); }));
  hearing.push_back(
      board->ChestClickedAnimationFinished.On([this](IChest& chest) { OnChestClickedAnimationFinished(chest); }));
  hearing.push_back(board->AllClickedAnimationsFinished.On([this] {
    // The last pick may come while other lids still move, so the game ends only when all of them
    // are done.
    if (isReadyToFinish) ShowRewards();
  }));
  Initialized.Fire();
  if (settings->ShouldStartOnInitialization) ReadyToStart.Fire();
  // shared_from_this needs the controller to be held by a shared_ptr by now.
  signalBus->Fire(MiniGameInitializedSignal{shared_from_this()});
}

// --- state

void GameController::SetLivesCount(int count) {
  livesCount = count;
  LivesCountChanged.Fire();
}
void GameController::SetRewardsCount(int count) {
  rewardsCount = count;
  RewardsCountChanged.Fire();
}
void GameController::SetState(lumora::shell_game::State value) {
  // The new state is stored first, and setting the same state again tells nobody.
  if (std::exchange(state, value) != value) StateChanged.Fire();
}

// --- the course of a game

void GameController::StartGame() {
  board->GenerateChests(rewardsCount);
  ShowRewards();
}

void GameController::SelectChest(IChest& chest) {
  chest.Open();
  chest.HasReward() ? SetRewardsCount(rewardsCount - 1) : SetLivesCount(livesCount - 1);
  // With 3 misses and 1 reward, an empty chest leaves 2 and 1 and the game goes on; the prize then
  // leaves 2 and 0 and ends it.
  if (livesCount > 0 && rewardsCount > 0) return;
  isReadyToFinish = true;
  canSelectChest = false;
}

void GameController::ShowRewards() {
  SetState(State::ShowRewards);
  if (isReadyToFinish) {
    // Settled before the state becomes Finished, so that listeners to StateChanged can read
    // HasWon.
    hasWon = rewardsCount == 0;
    SetState(State::Finished);
    Finish();
  }
  board->ShowRewards(isReadyToFinish);
}

void GameController::Finish() {
  // The member holds the only lasting reference to this token, while the scheduled call has a weak
  // one. Once the token is dropped by Restart, by a newer Finish or with the controller, the call
  // does nothing and doesn't touch the controller.
  const auto told = std::make_shared<const bool>(hasWon);
  outcome = told;
  asyncProcessor->ScheduleSeconds(hasWon ? settings->DelayAfterWin : settings->DelayAfterLoose,
                                  [this, pending = std::weak_ptr(told)] {
                                    if (!pending.expired()) TellOutcome();
                                  });
}

void GameController::TellOutcome() {
  outcome = nullptr;
  const auto info = std::make_shared<ShellGameRewardInfo>();
  // One reward left out of 3 was close; one left out of 1 was not, as nothing had been found.
  info->WasClose = rewardsCount == 1 && rewardsCountMax > 1;
  Finished.Fire(info, hasWon);
  if (settings->ShouldRestartOnFinish) Restart();
}

void GameController::Restart() {
  outcome = nullptr;
  isReadyToFinish = hasWon = false;
  canSelectChest = true;
  SetLivesCount(livesCountMax);
  SetRewardsCount(rewardsCountMax);
  SetState(State::Initialization);
  // The old chests have to go before StartGame puts out new ones. Restarted is fired last, with
  // the new game already showing its rewards.
  board->Reset();
  StartGame();
  Restarted.Fire();
}

}  // namespace lumora::shell_game
