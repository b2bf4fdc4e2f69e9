/*
 * Declares the rules of the shell game as a mini-game, with its settings, its states and what it
 * reports at the end. The controller stands between the framework, which starts it and hears the
 * outcome, and the board, which shows and mixes the chests. The scene reads the counts and the
 * state through getters and hears of changes through events without arguments, so the values are
 * stored before their events are fired.
 */
#pragma once
#include <memory>
#include <vector>

#include "engine/services/signals.h"
#include "framework/contracts/customization.h"
#include "framework/routines/async_processor.h"
#include "modules/shell_game/board_controller.h"

namespace lumora::shell_game {

struct ShellMiniGame final : MiniGameType {
  std::string MiniGameSceneName() const override { return "ShellGame"; }
};

// GameController fills in WasClose before it hands this over with Finished.
struct ShellGameRewardInfo final : IMiniGameInfo {
  std::shared_ptr<lumora::MiniGameType> MiniGameType() override { return std::make_shared<ShellMiniGame>(); }
  std::string WinRewardConfigName() override { return "shell_game_win"; }
  std::string LoseRewardConfigName() override { return "shell_game_lose"; }
  std::string GamePlayMusic() override { return "ShellGamePlay"; }
  std::string WinMusic() override { return "ShellSuccess"; }
  std::string LoseMusic() override { return "ShellFailure"; }
};

struct GameControllerSettings {
  // Without the first flag, ReadyToStart waits for MakeReadyToStart. With the second, a new game
  // begins right after the outcome is told.
  bool ShouldStartOnInitialization = false, ShouldRestartOnFinish = false;
  float DelayAfterWin = 0, DelayAfterLoose = 0;  // seconds until the outcome is told
  void Describe(Fields& fields);
};

// A game takes these in order, but passes through ShowRewards a second time between WaitForInput
// and Finished.
enum class State { Initialization, ShowRewards, Shuffle, WaitForInput, Finished };

// The rules: the chests show their rewards, are mixed, and wait for picks until all rewards or all misses are used up.
class GameController final : public IMiniGame,
                             public IInitializable,
                             public std::enable_shared_from_this<GameController> {
 public:
  Event<> LivesCountChanged, RewardsCountChanged, StateChanged, Restarted, Initialized;
  Event<IChest&> ChestClickedAnimationFinished;

  void Inject(Injector& needs);
  void Initialize() override;

  // --- as a mini-game
  void MakeReadyToStart() override { ReadyToStart.Fire(); }
  // Uses the current count of rewards, which Initialize and Restart set to its maximum beforehand.
  void StartGame() override;

  // --- for its scene
  int LivesCountMax() const { return livesCountMax; }  // misses
  int LivesCount() const { return livesCount; }        // those left
  int RewardsCountMax() const { return rewardsCountMax; }
  int RewardsCount() const { return rewardsCount; }  // still to be found
  bool HasWon() const { return hasWon; }
  bool CanSelectChest() const { return canSelectChest; }
  lumora::shell_game::State State() const { return state; }

  void SelectChest(IChest& chest);
  void OnChestClickedAnimationFinished(IChest& chest) { ChestClickedAnimationFinished.Fire(chest); }
  // Serves both ends of a game: at first the chests close again after a while, and once the game
  // is ready to finish they stay open.
  void ShowRewards();
  void Finish();
  // May be called while an outcome is still pending, which is then not told.
  void Restart();

 private:
  void SetLivesCount(int count);
  void SetRewardsCount(int count);
  void SetState(lumora::shell_game::State value);
  void TellOutcome();

  std::shared_ptr<ShellGameEntity> game;
  std::shared_ptr<GameControllerSettings> settings;
  std::shared_ptr<BoardController> board;
  std::shared_ptr<IAsyncProcessor> asyncProcessor;
  std::shared_ptr<SignalBus> signalBus;
  // The handlers capture this, so the subscriptions live in the controller and go with it.
  std::vector<Subscription> hearing;

  int livesCountMax = 0, livesCount = 0, rewardsCountMax = 0, rewardsCount = 0;
  // canSelectChest turns false and isReadyToFinish true with the deciding pick; hasWon follows
  // only when the click animations are over. Restart sets all three back.
  bool hasWon = false, canSelectChest = true, isReadyToFinish = false;
  lumora::shell_game::State state = lumora::shell_game::State::Initialization;
  std::shared_ptr<const bool> outcome;  // while it is to be told
};

}  // namespace lumora::shell_game

namespace lumora {
// The names stand in the order of the enumerators, so a new state needs its name at the same
// place.
template <>
inline constexpr std::string_view EnumNames<shell_game::State>[] = {"Initialization", "ShowRewards", "Shuffle",
                                                                    "WaitForInput", "Finished"};
}  // namespace lumora
