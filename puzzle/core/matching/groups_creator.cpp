/*
 * Builds the tap groups in arrays that are allocated once and indexed by cell, with a border
 * around the board. MakeGroups has ReadCells refresh them, then takes the waiting cells in rising
 * order as seeds; a lone piece is finished on the spot and a larger group goes through Gather.
 * Both ways end in Join, which takes the cell off the waiting list, so the list is empty again
 * afterwards. AddViewResults reads the groups left on the cells and so belongs after MakeGroups.
 */
#include "puzzle/core/matching/groups_creator.h"

#include <utility>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/matching_group.h"

namespace lumora::puzzle {

GroupsCreator::GroupsCreator(Match3GameBoard& board, Match3Random& random)
    : gameBoard(board), random(random), stride(board.Height() + 2) {
  size_t all = size_t(board.Width() + 2) * size_t(stride);
  cells.resize(all);
  // ReadCells repaints only the board's own cells, so the border stays Taken and stops every
  // search.
  paints.resize(all, Paint::Taken);
  waiting.Resize(int(all));
  // One entry more than there are cells, as Gather writes behind the last found cell even when
  // nothing is added.
  found.resize(all + 1);
  // Shared by all groups, each of which views its own stretch. Cells belong to at most one group,
  // so the room suffices, but resizing this later would leave the groups' Slots dangling.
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
    // Only a hint to the cache for the read in Join; a null pointer does no harm here.
    __builtin_prefetch(cells[spot].storage);
    waiting.Add(spot);
  }
}

// Cells before the seed, to its left or below, are in groups already.
bool GroupsCreator::IsAlone(int seed) const {
  const Paint own = paints[seed];
  // Seeds come in rising order, so a match at seed - 1 or seed - stride would have gathered this
  // cell already. Only the two higher neighbours are left to test.
  const bool endsAbove = paints[seed + stride] != own, endsRight = paints[seed + 1] != own;
  return (own == Paint::Locked) | (endsAbove & endsRight);
}

// A new piece draws the way of its rocket.
ChipStorageComponent& GroupsCreator::Join(Group& group, int spot) {
  // A reference into cells, so a newly added component is recorded there and Gather can write to
  // it later.
  auto& [slot, storage] = cells[spot];
  waiting.Remove(spot);
  slot->CurrentGroup = &group;
  if (!storage) {
    storage = &slot->Chip()->AddComponent<ChipStorageComponent>();
    storage->RocketIsHorizontal = random.NextBool();
  }
  return *storage;
}

// The seed and all that it reaches through pieces of its colour; `slots` gets them in the order in which they are
// found.
void GroupsCreator::Gather(Group& group, int seed, Match3Slot** slots, bool turnsRocket) {
  const Paint wanted = std::exchange(paints[seed], Paint::Taken);
  const ptrdiff_t column = stride;
  size_t count = 1, horizontal = 0;
  found[0] = seed;
  for (size_t i = 0; i < count; ++i) {
    const ptrdiff_t spot = found[i];
    // Whether a neighbour belongs is a coin toss, so this goes without a branch.
    const auto look = [&, paint = paints.data(), list = found.data()](ptrdiff_t neighbour) {
      const bool belongs = paint[neighbour] == wanted;
      // For a match -belongs becomes 255, which sets all bits; otherwise it is 0 and the paint
      // stays as it was.
      paint[neighbour] = Paint(uint8_t(paint[neighbour]) | uint8_t(-belongs));  // Taken
      // Written in any case; unless count moves on, the next neighbour overwrites it.
      list[count] = int(neighbour);
      count += belongs;
    };
    look(spot + column);  // right
    look(spot - 1);       // down
    look(spot - column);  // left
    look(spot + 1);       // up

    slots[i] = cells[spot].slot;
    horizontal += Join(group, int(spot)).RocketIsHorizontal;
  }
  group.Slots = {slots, count};
  // A tie counts as horizontal: 2 of 4 gives 4 >= 4.
  group.RocketIsHorizontal = 2 * horizontal >= count;
  if (turnsRocket) {  // the other way than most of its pieces had it
    // With 3 of 4 horizontal, 6 < 4 fails and the group turns vertical; 2 of 4 is a tie and draws.
    group.RocketIsHorizontal = 2 * horizontal == count ? random.NextBool() : 2 * horizontal < count;
    for (size_t i = 0; i < count; ++i) cells[found[i]].storage->RocketIsHorizontal = group.RocketIsHorizontal;
  }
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
    // The Locked paint hides the colour, so it is read from the piece itself.
    group.matchingType = paints[seed] == Paint::Locked
                             ? OnPiece<ColorPieceMatchingComponent>(cells[seed].slot)->MatchingType
                             : ChipMatching(paints[seed]);
    if (IsAlone(seed)) {  // as most are
      paints[seed] = Paint::Taken;
      *room = cells[seed].slot;
      group.Slots = {room, 1};
      // One piece cannot tie, so turning is a plain flip, stored on the piece and the group alike.
      group.RocketIsHorizontal = Join(group, seed).RocketIsHorizontal ^= groupDestroyed;
    } else {
      Gather(group, seed, room, groupDestroyed);
    }
    room += group.Slots.size();
  }
}

void GroupsCreator::AddViewResults(GameBoardResults& results) const {
  for (int spot : spots) {
    const Match3Slot* slot = cells[spot].slot;
    const Group* group = slot->CurrentGroup;
    // Cells without a group are skipped; a group of three yields three results, one for each cell.
    if (!group) continue;
    const auto size = int32_t(group->Slots.size());
    results.AddViewResult(GroupUpdatedViewResult{group->ID, size, gameBoard.Constants.BonusOf(size),
                                                 group->RocketIsHorizontal, slot->Pos});
  }
}

}  // namespace lumora::puzzle
