#pragma once
#include <memory>
#include <vector>

#include "engine/services/signals.h"
#include "framework/popups/popup.h"
#include "puzzle/animations/animation.h"
#include "puzzle/core/turn/end_game.h"
#include "puzzle/view/level_end.h"

// How a level ends. The puzzle scene shows an ending of its own first: it hears OnZudaDerAnimationViewResultSignal with
// the class of the animation, and calls back when the popup may open.
namespace lumora {

class FPSCounter;
template <class T>
struct IRepository;

// What all of them need to open popups about the level.
class LevelPopups {
 public:
  void Inject(Injector& needs);
  // After those that are open. The entity gets the level.
  template <class View>
  void Open(typename View::DataType entity, std::function<void(View&)> onClosed = {}) const;

  std::shared_ptr<ZudaDerLevelConfigEntity> level;

 private:
  PopupOpener opener;
};

// Out of moves. The player is offered more of them, and loses without.
class PlayEndGamePopup final : public Animation<puzzle::EndGamePopupViewResult> {
 public:
  void Inject(Injector& needs);

 private:
  struct End {
    int movesAvailable, movesTaken;
    std::vector<const puzzle::GameBoardCollectableTarget*> goals;
    Ref<FPSCounter> frames;
  };
  void Play(const puzzle::EndGamePopupViewResult& result, const Cue& cue) override;
  void OfferMoves(const End& end, World& world) const;
  void Lose(const End& end) const;

  LevelPopups popups;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<IRepository<ZudaDerOutOfMovesConfigEntity>> outOfMovesRepository;
  std::shared_ptr<SignalBus> signalBus;
};

// The level is completed and paid at once: whoever leaves while pieces still fly, or before the popup has opened, has
// won. The counter of the stars waits for the one that the popup lets fly there.
class PlayVictoryAnimation final : public Animation<puzzle::VictoryAnimationResult> {
 public:
  static constexpr double waitTime = 5;  // seconds that pieces may take to land on their goals
  static constexpr double Pause = 0.5;   // afterwards
  void Inject(Injector& needs);

 private:
  void Play(const puzzle::VictoryAnimationResult& result, const Cue& cue) override;
  Routine Start(const IAnimatableView& view, puzzle::VictoryAnimationResult result);
  ZudaDerWinPopupViewEntity Win(World& world, const puzzle::VictoryAnimationResult& result);

  LevelPopups popups;
  std::shared_ptr<ILevelManager> levelManager;
  std::shared_ptr<SignalBus> signalBus;
  Subscription leaving;
};

// No shuffle has led to a move.
class PlayLosePopup final : public Animation<puzzle::LoseGameResult> {
 public:
  void Inject(Injector& needs) { popups.Inject(needs); }

 private:
  void Play(const puzzle::LoseGameResult&, const Cue&) override;
  LevelPopups popups;
};

}  // namespace lumora
