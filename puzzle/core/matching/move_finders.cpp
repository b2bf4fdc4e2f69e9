#include "puzzle/core/matching/move_finders.h"

#include <algorithm>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/board/immovable.h"
#include "puzzle/core/matching/bonus.h"
#include "puzzle/core/support/random.h"

namespace lumora::puzzle {

namespace {

// The slot's group, if its piece is one of an ordinary group of two or more.
const Group* TappableGroup(const Match3Slot& slot) {
  const auto* colour = OnPiece<ColorPieceMatchingComponent>(&slot);
  const Group* group = slot.CurrentGroup;
  return colour && colour->MatchingType != ChipMatching::Bonus && group && group->Slots.size() > 1 ? group : nullptr;
}

}  // namespace

bool MatchingCache::IsMoveFitness(Vec2Int position, const Match3GameBoard& board) {
  auto [known, isNew] = moveFitness.try_emplace(position);
  if (isNew) {
    const Match3Slot* slot = board[position];
    const auto* immovable = OnPiece<ImmovableChipComponent>(slot);
    known->second = slot && slot->Chip() && (!immovable || immovable->IsComponentLocked());
  }
  return known->second;
}

bool MatchingCache::CanMatch(Vec2Int first, Vec2Int second, const Match3GameBoard& board) {
  uint32_t pair = uint32_t(first.Y) << 16 | uint32_t(first.X) << 24 | uint32_t(second.X) << 8 | uint32_t(second.Y);
  auto [known, isNew] = compare.try_emplace(pair);
  if (isNew) {
    const auto* one = OnPiece<ColorPieceMatchingComponent>(board[first]);
    const auto* other = OnPiece<ColorPieceMatchingComponent>(board[second]);
    known->second = one && other && one->CanMatch(*other);
  }
  return known->second;
}

bool ZudaDerAnyMoveFinder::IsThereAnyMove() const {
  return std::ranges::any_of(gameBoard.AllSlots(), [](const Match3Slot* slot) {
    return slot->Chip() && (TappableGroup(*slot) || slot->Chip()->HasComponent<BonusComponent>());
  });
}

std::vector<Vec2Int> ZudaDerRandomMoveFinder::Process(MatchingCache&) {
  groupsCache.clear();
  for (const Match3Slot* slot : gameBoard.AllSlots()) {
    const Group* group = TappableGroup(*slot);
    if (!group || group->matchingType == ChipMatching::Bonus) continue;
    if (std::ranges::find(groupsCache, group) == groupsCache.end()) groupsCache.push_back(group);
  }
  std::vector<Vec2Int> positions;
  if (groupsCache.empty()) return positions;
  for (const Match3Slot* slot : RandomElement(std::span(groupsCache), gameBoard.Random)->Slots) {
    positions.push_back(slot->Pos);
  }
  return positions;
}

}  // namespace lumora::puzzle
