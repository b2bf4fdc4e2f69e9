#include "puzzle/core/matching/groups_creator.h"

#include <utility>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/matching_group.h"

namespace lumora::puzzle {

GroupsCreator::GroupsCreator(Match3GameBoard& board, Match3Random& random)
    : gameBoard(board), random(random), stride(board.Height() + 2) {
  size_t all = size_t(board.Width() + 2) * size_t(stride);
  cells.resize(all);
  paints.resize(all, Paint::Taken);
  waiting.Resize(int(all));
  found.resize(all + 1);
  members.resize(all);
  for (Match3Slot* slot : board.AllSlots()) {
    int spot = (slot->Pos.X + 1) * stride + slot->Pos.Y + 1;
    cells[spot].slot = slot;
    spots.push_back(spot);
  }
}

void GroupsCreator::ReadCells() {
  for (int spot : spots) {
    Match3Slot* slot = cells[spot].slot;
    slot->CurrentGroup = nullptr;
    const Match3Chip* chip = slot->Chip();
    if (!chip || !gameBoard.TappableSlots.Contains(slot->Index())) {
      paints[spot] = Paint::Taken;
      continue;
    }
    const auto* colour = chip->GetComponent<ColorPieceMatchingComponent>();
    paints[spot] = !colour                            ? Paint::Colourless
                   : slot->IsComponentLocked(*colour) ? Paint::Locked
                                                      : Paint(colour->MatchingType);
    cells[spot].storage = chip->GetComponent<ChipStorageComponent>();
    waiting.Add(spot);
  }
}

// Of the seed and all that it reaches through pieces of its colour. Writes their cells to `slots`, in the order in
// which they are found, and returns how many they are.
size_t GroupsCreator::MakeGroup(Group& group, int seed, Match3Slot** slots, bool turnsRocket) {
  Paint wanted = std::exchange(paints[seed], Paint::Taken);
  group.matchingType = ChipMatching(wanted);
  if (wanted == Paint::Locked) {
    group.matchingType = OnPiece<ColorPieceMatchingComponent>(cells[seed].slot)->MatchingType;
    wanted = Paint::Unmatched;
  }
  const ptrdiff_t column = stride;
  size_t count = 1, horizontal = 0;
  found[0] = seed;
  for (size_t i = 0; i < count; ++i) {
    const ptrdiff_t spot = found[i];
    // Whether a neighbour belongs is a coin toss, so this goes without a branch.
    const auto look = [&, paint = paints.data(), list = found.data()](ptrdiff_t neighbour) {
      const bool belongs = paint[neighbour] == wanted;
      paint[neighbour] = Paint(uint8_t(paint[neighbour]) | uint8_t(-belongs));  // Taken
      list[count] = int(neighbour);
      count += belongs;
    };
    look(spot + column);  // right
    look(spot - 1);       // down
    look(spot - column);  // left
    look(spot + 1);       // up

    auto& [slot, storage] = cells[spot];
    waiting.Remove(int(spot));
    slots[i] = slot;
    slot->CurrentGroup = &group;
    if (!storage) {
      storage = &slot->Chip()->AddComponent<ChipStorageComponent>();
      storage->RocketIsHorizontal = random.NextBool();
    }
    horizontal += storage->RocketIsHorizontal;
  }
  group.Slots = {slots, count};
  if (turnsRocket) {  // the other way than most of its pieces had it
    const bool isHorizontal = 2 * horizontal == count ? random.NextBool() : 2 * horizontal < count;
    for (size_t i = 0; i < count; ++i) cells[found[i]].storage->RocketIsHorizontal = isHorizontal;
  }
  return count;
}

void GroupsCreator::MakeGroups(bool groupDestroyed) {
  gameBoard.ForgetGroups();
  ReadCells();
  Match3Slot** room = members.data();
  for (int seed = waiting.First(0); seed >= 0; seed = waiting.First(seed)) {
    const uint32_t groupId = id++;
    if (paints[seed] == Paint::Colourless) {
      waiting.Remove(seed);
      continue;
    }
    Group& group = gameBoard.NewGroup();
    group.ID = groupId;
    room += MakeGroup(group, seed, room, groupDestroyed);
  }
}

void GroupsCreator::AddViewResults(GameBoardResults& results) const {
  for (int spot : spots) {
    const auto& [slot, storage] = cells[spot];
    if (const Group* group = slot->CurrentGroup)
      results.AddViewResult(
          GroupUpdatedViewResult{group->ID, int32_t(group->Slots.size()), storage->RocketIsHorizontal, slot->Pos});
  }
}

}  // namespace lumora::puzzle
