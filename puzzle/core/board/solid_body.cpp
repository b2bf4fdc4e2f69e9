#include "puzzle/core/board/solid_body.h"

#include "puzzle/core/turn/gravity.h"

namespace lumora::puzzle {

// A body can hold its pieces over gaps. Once it is broken they fall, and so does the bonus that takes this one's place.
void PartOfSolidBodyComponent::ProcessChipDestroyed(GameBoardResults&, const ChipDestroyedEvent&) {
  if (!*body) return;
  for (const Match3Chip* chip : (*body)->Chips()) {
    if (!chip->Slot()) continue;
    for (Vec2Int below = chip->Slot()->Pos + Vec2Int::Down; below.Y >= 0; below.Y--) {
      const Match3Slot* slot = (*GameBoard())[below];
      if (!slot || (slot->Chip() && slot->Chip()->HasComponent<TransparentBodyComponent>())) continue;
      auto* flag = slot->Chip() ? nullptr : slot->GetComponent<GravityTestFlagComponent>();
      if (flag) flag->SetShouldTestGravity(true);
      break;
    }
  }
}

}  // namespace lumora::puzzle
