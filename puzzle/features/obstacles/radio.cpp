#include "puzzle/features/obstacles/radio.h"

#include "puzzle/core/board/immovable.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

void DefineRadio(PieceDefinitions& pieces) {
  pieces.Components<RadioComponent>();
  pieces.Feature("Radio").With<RadioComponent, ImmovableChipComponent>();
  pieces.Goal<RadioNoteCollectedTarget>().Needs<RadioComponent>();
}

}  // namespace lumora::puzzle
