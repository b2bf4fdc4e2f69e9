/*
 * Counts a ball's stages and carries out its burst. Enchantments and hits both end in Action,
 * which differs only in the cell they come from. The last stage destroys the ball, enchants the
 * neighbours after the time the light needs to get there, and reports the removal to goals and
 * view.
 */
#include "puzzle/features/magic/crystal_ball.h"

#include <algorithm>
#include <cstdlib>

#include "puzzle/core/matching/destruction.h"
#include "puzzle/features/enchanted.h"
#include "puzzle/features/features.h"
#include "puzzle/features/pieces.h"

namespace lumora::puzzle {

void CrystalBallComponent::Action(GameBoardResults& results, Vec2Int from) {
  if (!IsActive) return;
  Vec2Int here = Slot()->Pos;
  // A ball put down at stage 1 bursts at the third action, one at stage 3 at the first.
  if (++Stage != kBurstStage) {
    results.AddViewResult(CrystalBallNextStageViewResult{here, from});
    return;
  }
  // Any further hit or enchantment now stops at the check above, so the ball cannot burst twice.
  IsActive = false;
  DestroyLockedPiece(results, *Chip());
  uint32_t mask =
      EnchantChipsAround(results, CalculateDelay(here, from, {GameBoard()->Width(), GameBoard()->Height()}));
  results.AddEvent<CrystalBallRemovedEvent>(Slot(), 0);
  results.AddViewResult(CrystalBallRemoveViewResult{here, from, mask});
}

float CrystalBallComponent::CalculateDelay(Vec2Int ball, Vec2Int from, Vec2Int boardSize) {
  // Both cells must share a row or column. From x 0 to a ball at x 5 on a board 9 wide: (5 - 0.75)
  // * 0.86 / 8 = 0.456 s. A hit comes from the ball's own cell, where the result would be negative
  // and becomes 0.
  Vec2Int way = ball - from;
  int distance = std::abs(way.X != 0 ? way.X : way.Y);
  int cells = way.Y > 0   ? boardSize.Y - 1 - from.Y
              : way.Y < 0 ? from.Y
              : way.X > 0 ? boardSize.X - 1 - from.X
              : way.X < 0 ? from.X
                          : 1;
  return std::max((float(distance) - 0.75f) * 0.86f / float(cells), 0.0f);
}

uint32_t CrystalBallComponent::EnchantChipsAround(GameBoardResults& results, float delay) const {
  uint32_t mask = 0;
  for (int x = -1; x <= 1; ++x) {
    for (int y = -1; y <= 1; ++y) {
      if (x == 0 && y == 0) continue;
      Match3Slot* slot = (*GameBoard())[Slot()->Pos + Vec2Int{x, y}];
      // Shifts for missing cells too, so each neighbour keeps its bit: the first ends at bit 7,
      // the upper right one at bit 0.
      mask = mask << 1 | uint32_t(slot && slot->Chip());
      if (OnPiece<EnchantedComponent>(slot)) results.AddEvent<EnchantedEvent>(slot, int(delay * 1000), slot);
    }
  }
  return mask;
}

void DefineCrystalBall(PieceDefinitions& pieces) {
  pieces.Components<CrystalBallComponent>();
  // The last starting stage has to stay below kBurstStage, as Action raises the stage before it
  // compares.
  for (int stage = 1; stage <= 3; ++stage)
    pieces.Feature("CrystalBall_" + std::to_string(stage)).With(Make<CrystalBallComponent>(stage)).With(LockedPiece());
  pieces.Goal<CrystalBallCollectedTarget>().Needs<CrystalBallComponent>();
}

}  // namespace lumora::puzzle
