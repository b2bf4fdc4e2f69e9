/*
 * Registers the component classes of the super glint boosters, those that sit on cells as well as
 * the flags for pieces. The booster actions are not components and have no place here.
 */
#include "puzzle/features/boosters/star_boosters.h"
#include "puzzle/features/boosters/super_glint_flags.h"
#include "puzzle/features/features.h"

namespace lumora::puzzle {

void DefineBoosters(PieceDefinitions& pieces) {
  pieces
      .Components<CanBeAffectedBySuperGlintBombFlagComponent, ChipWasDestroyedByBombFlagComponent,
                  ChipWasDestroyedBySuperGlintBombFlagComponent, SuperGlintArrowComponent, SuperGlintArrowFlagComponent,
                  SuperGlintBombComponent, SuperGlintBoosterComponent, SuperGlintVolleyFlagComponent>();
}

}  // namespace lumora::puzzle
