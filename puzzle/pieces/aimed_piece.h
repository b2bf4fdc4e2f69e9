#pragma once
#include "puzzle/animations/animation.h"
#include "puzzle/view/board/chip_views.h"

namespace lumora {

// The piece that a star, a bomb or a line is on its way to. It may be gone on arrival (the tap that uses a booster
// bursts its group as well), and its views may show another piece by then.
class AimedPiece {
 public:
  AimedPiece(const Cue& cue, Vec2Int slot)
      : place(cue.view.SlotPositionToWorldPosition(slot)), chip(cue.ChipAt(slot)), id(chip ? chip->ChipId : -1) {}

  ChipViewContainer* StillThere() const {  // else null
    if (!chip || chip->ChipId != id) return nullptr;
    const auto* piece = chip->ViewCache.GetView<RegularPieceView>();
    return piece && piece->HasBurst() ? nullptr : chip.Get();
  }

  Vec3 place;  // of its cell

 private:
  Ref<ChipViewContainer> chip;
  int id;
};

}  // namespace lumora
