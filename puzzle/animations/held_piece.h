#pragma once
#include "puzzle/view/animatable_view.h"
#include "puzzle/view/board/chip_view_container.h"

namespace lumora {

// The views of a piece, kept for the later steps of an animation. By then they may have gone back to the pool, and show
// another piece: this reads as empty from that moment on. Cue hands them out.
class HeldPiece {
 public:
  HeldPiece() = default;
  HeldPiece(IAnimatableView& view, ChipViewContainer* chip, Vec2Int slot);

  ChipViewContainer* Get() const { return chip && chip->ChipId == id ? chip.Get() : nullptr; }
  ChipViewContainer* operator->() const { return Get(); }
  explicit operator bool() const { return Get(); }
  // Null also while it bursts: the tap that sends a star or a bomb bursts its group as well.
  ChipViewContainer* StillThere() const;

  // To the pool, unless they are there already. The game does not wait for the second.
  void Return() const;
  void ReturnAfter(double seconds) const;

  Vec3 place;  // of the cell for which it was asked

 private:
  IAnimatableView* view = nullptr;
  Ref<ChipViewContainer> chip;
  int id = -1;
};

}  // namespace lumora
