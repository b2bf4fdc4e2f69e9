#pragma once
#include <utility>

#include "puzzle/animations/animation.h"

namespace lumora {

// Takes a piece's views off their cell, which is then free for what follows in the batch. They are seen until they are
// returned. Bears a cell without any.
class LeavingPiece {
 public:
  LeavingPiece(const Cue& cue, Vec2Int slot) : chip(cue.ChipAt(slot)), id(chip ? chip->ChipId : -1), view(&cue.view) {
    if (chip) view->GetSlotViewBySlot(slot)->Chip = nullptr;
  }
  void Return() const { ReturnToPool(*view, chip, id); }

  Ref<ChipViewContainer> chip;

 private:
  int id;
  IAnimatableView* view;
};

}  // namespace lumora
