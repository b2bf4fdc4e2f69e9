#pragma once
#include <memory>
#include <vector>

#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/popups/popup.h"

// What the board's last animations, the puzzle scene and the popups at the end of a level tell each other.
namespace lumora {

class Sprite;
namespace puzzle {
class GameBoardCollectableTarget;
struct Match3Level;
}  // namespace puzzle

// A level of the game. The one that is played is bound in the container of the puzzle scene.
struct ZudaDerLevelConfigEntity : BaseLevelConfigEntity {
  std::shared_ptr<puzzle::Match3Level> Match3Level;
  uint32_t Version = 0;                // of its configuration file
  std::shared_ptr<Sprite> Background;  // behind the board; null: that of the place where the player is
};

// The offer of more moves.
struct ZudaDerOutOfMovesConfigEntity : BaseEntity {
  int CrystalsToDispose = 0;  // its price
  int MovesToAdd = 0;
  void Describe(Fields& fields) {
    fields("crystals_to_dispose", CrystalsToDispose);
    fields("moves_to_add", MovesToAdd);
  }
};

// --- the popups; their classes stand in the puzzle module

struct ZudaDerWinPopupViewEntity : BaseGameLevelViewEntity {
  int MovesTaken = 0, MovesAvailable = 0;
  double MinimumFPS = -1, AverageFPS = -1;  // -1: not counted
  Items Won;                                // the player has it already
};
using WinPopup = Popup<"WinPopup", ZudaDerWinPopupViewEntity>;
struct ZudaDerLosePopupViewEntity : BaseGameLevelViewEntity {
  int MovesTaken = 0, MovesAvailable = 0;
  double AverageFPS = 0, MinimalFPS = 0;
};
using LosePopup = Popup<"LosePopup", ZudaDerLosePopupViewEntity>;
struct ZudaDerOutOfMovesPopupViewEntity : BaseEntity {
  int MovesToAdd = 0;
  int CrystalsAmount = 0;
  std::vector<const puzzle::GameBoardCollectableTarget*> Target;  // the goals; they belong to the level
  bool WasBough = false;                                          // set by the popup before it closes
};
using OutOfMovesPopup = Popup<"OOMPopup", ZudaDerOutOfMovesPopupViewEntity>;

// The scene of a level shows an ending of its own before the popup, which the signal's callback then opens. A component
// of the scene that hears OnZudaDerAnimationViewResultSignal; these two come after the offer of more moves.
class IZudaDerEventsHandler {
 public:
  virtual ~IZudaDerEventsHandler() = default;
  virtual void InvokeBuyMoves(const OnZudaDerAnimationViewResultSignal& signal) = 0;
  virtual void InvokeLoose(const OnZudaDerAnimationViewResultSignal& signal) = 0;
};

}  // namespace lumora
