#include "puzzle/features/obstacles/mobile_blocker.h"

#include "puzzle/core/matching/destruction.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

void DefineTicket(PieceDefinitions& pieces) {
  pieces.Components<MobileBlockerComponent, PressInteractionFlagComponent>();
  pieces.Feature("MobileBlocker")
      .With<MobileBlockerComponent, MovesAccumulator, GravityApplierZudaDer, DestructChipFinalizerComponent,
            DestructImmediatelyChipComponent, PressInteractionFlagComponent>();
  pieces.Goal<TicketCollectedTarget>().Needs<MobileBlockerComponent>();
}

}  // namespace lumora::puzzle
