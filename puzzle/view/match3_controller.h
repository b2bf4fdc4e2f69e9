#pragma once
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/objects/object.h"
#include "framework/contracts/inventory.h"
#include "framework/popups/popup.h"
#include "puzzle/core/core.h"
#include "puzzle/level/logers.h"
#include "puzzle/view/field_mediator.h"

namespace lumora {

class FPSCounter;
class LevelLabel;
class Match3Player;
class ReplayController;
class SignalBus;
struct BoosterConfigEntity;
struct ZudaDerLevelConfigEntity;
struct IAudioManager;
struct ILevelManager;
struct ReplayFolder;

// Base of everything in a scene that plays a puzzle, for tools that look into the running game.
class CoreKeeper : public Component {
 public:
  virtual puzzle::Match3Core& GetCore() = 0;
};

// The level is built and can be played. Fired once a level, one second after the board has appeared.
struct OnZudaDerLevelInitedSignal {
  std::shared_ptr<const puzzle::Match3Level> Level;
};

// Plays one level on the screen: starts it, gives the player's actions to the puzzle core while nothing moves, and has
// every batch of results shown before it asks the core to go on. Stands on the object "Player" of the puzzle scene.
// It records the game, and stores that as a replay when the program quits.
class Match3Controller final : public CoreKeeper {
 public:
  static Match3Controller* Find(World& world);  // the one that the player plays on; null outside a level

  puzzle::Match3Core& GetCore() override { return core; }
  IMatch3FieldMediator* FieldMediator() const { return fieldMediator.get(); }
  void SetFieldMediator(std::shared_ptr<IMatch3FieldMediator> mediator);  // for tests, before the level starts

  Object* GameBoardUI() const { return gameBoardUI.Get(); }

  // Before the level starts. It is the first there is of: the replay, the level of an active Match3Player, the one that
  // is bound in the container, the built-in one.
  void SetReplay(int index);
  void SetLevel(int builtIn) { levelTemplate = builtIn; }

  // Builds the board, starts the level and answers it; null when its replay is missing or damaged. The controller does
  // that by itself in its second frame, unless somebody was earlier: a level starts once.
  std::shared_ptr<puzzle::Match3Level> StartController();

  // As if the player had done it: dropped while the board is busy.
  void ApplyAction(std::shared_ptr<puzzle::IAction> action);
  Event<const std::shared_ptr<puzzle::IAction>&> ActionTaken;  // all that were not dropped
  // True while something moves or is computed. Nothing can leave it so for good.
  bool CoreIsBusy() const;
  // Won, or out of moves: its popup is on the way, and only more moves go on with it.
  bool LevelHasEnded();
  // The player's last move wins the level, though its chain still runs. It is played ahead, which takes some
  // milliseconds.
  bool IsBeingWon();
  // What he has won if he put the game away in such a chain. It is his already.
  const std::optional<Items>& WonAhead() const { return wonAhead; }
  bool IsRecordPlaying() const;
  bool ReplayGoesOn();  // it has a further action, and the level can take it

  // Offers the boosters, and applies the chosen ones as soon as the board is at rest.
  void ShowPreGameBoosters(std::vector<std::shared_ptr<BoosterConfigEntity>> configs);

  // --- set by the scene, or by whoever starts the controller
  Ref<Match3FieldView> boardParent;
  Ref<Camera> cam;
  Ref<BehaviourPool> behaviourPool;
  bool drawDebugInfo = false;               // writes every batch into the log
  bool shouldInitializePoolOnStart = true;  // false: somebody else has filled the pool
  bool isDemo = false;                      // no game of the player's: it is neither recorded nor found
  bool takesCheats = false;                 // dragging with the second mouse button hits the cells

  bool startInitializeSuccessfully = false;  // OnZudaDerLevelInitedSignal was fired

  void Describe(Fields& fields) override;
  void Inject(Injector& needs) override;
  void Created() override;
  void Start() override;
  void Update() override;
  void LateUpdate() override;
  void Destroyed() override;
  void Focus(bool isInFront) override;
  void Quit() override;

 private:
  Routine StartLevel();
  void TakeConstants();
  std::shared_ptr<puzzle::Match3Level> ChooseLevel();
  int NumberOnLabel() const;
  void ChooseSeed();
  void ReportMissingFieldMediator() const;
  void KeepWin();
  bool ComesTooLate(const puzzle::IAction& action);
  void OnActionApplied(const std::shared_ptr<puzzle::IAction>& action);
  void PlayAnimations(const puzzle::GameBoardResults* results);
  void OnAnimationFinished();
  void ApplyBoosters(const std::vector<puzzle::PreGameBoosterType>& boosters);

  // --- set by the scene
  float maxScale = 1.25f;
  Ref<Object> fieldBounds, gameBoardUI;
  Ref<LevelLabel> levelLabel;

  bool shouldCreateOutline = true;
  int levelTemplate = 3;  // the built-in level that is played when there is no other; this one can be won
  bool useCustomSeed = false;
  int seed = 0;  // afterwards the one in use
  bool replayRecord = false;
  int replayIndex = 0;

  // --- from the scene's container
  std::shared_ptr<IMatch3FieldMediator> fieldMediator;
  std::shared_ptr<puzzle::Match3Level> injectedLevel;
  std::shared_ptr<ZudaDerLevelConfigEntity> levelConfig;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<IAudioManager> audioManager;
  std::shared_ptr<Match3Player> editorPlayer;
  std::shared_ptr<ReplayFolder> replayFolder;
  std::shared_ptr<puzzle::ZudaDerConstants> constants;  // that testers may change at any time; null: the usual ones
  PopupOpener popups;

  puzzle::DefaultLoger loger;
  puzzle::Match3Core core;
  std::shared_ptr<puzzle::Match3Level> level;
  std::shared_ptr<ReplayController> replayController;
  std::optional<Items> wonAhead;
  Ref<FPSCounter> fpsCounter;
  Subscription actions;

  // --- for the report of a missing board view
  static inline int countControllers = 0;
  double startTime = 0;
  bool fieldMediatorInitialized = false, fieldMediatorCreated = false;
};

}  // namespace lumora
