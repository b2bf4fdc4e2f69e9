#pragma once
#include "base/interface.h"

namespace lumora {

namespace puzzle {
struct ViewResult;
}
class IAnimatableView;
class Injector;
class Tween;

// Shows one kind of view result. There is one object of each class for a whole level.
//
// The board hands out the results of a batch in the order of their start, before the batch starts to play. What an
// animation inserts into the batch's timeline keeps the game waiting until it has ended. What it starts beside it does
// not, and lives with the field layer, so that it ends with the board. Which piece stands on which cell
// (Match3SlotView::Chip) is settled at once, for the results that follow. The result is valid until the batch has
// ended: what lives on longer copies what it needs.
class BaseAnimation : public Interface {
 public:
  virtual void AddToSequence(const Tween& batch, const puzzle::ViewResult& result, IAnimatableView& view) = 0;
};

// The animations stand above this room, which knows their factory only as a service, or else as a class of the game's
// class table.
struct IAnimationFactory : Interface {
  virtual void Inject(Injector&) {}
  // The animation for exactly this kind of result; null, and a line in the log, when there is none.
  virtual BaseAnimation* Create(const puzzle::ViewResult& result) = 0;
};

}  // namespace lumora
