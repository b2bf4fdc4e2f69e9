#include "puzzle/core/matching/groups_creator.h"

#include <utility>

#include "puzzle/core/board/colour.h"
#include "puzzle/core/matching/matching_group.h"

namespace lumora::puzzle {

namespace {
// Beside the colours:
constexpr uint8_t kTaken = 0xFF;       // in a group already, or no piece
constexpr uint8_t kColourless = 0xFE;  // a piece that never forms a group
constexpr uint8_t kLocked = 0xFD;      // a colour that matches nothing for now
constexpr uint8_t kNobodys = 0xFC;
}  // namespace

GroupsCreator::GroupsCreator(Match3GameBoard& board, Match3Random& random)
    : gameBoard(board), random(random), stride(board.Height() + 2) {
  size_t all = size_t(board.Width() + 2) * size_t(stride);
  slots.resize(all);
  colours.resize(all, kTaken);
  waiting.Resize(int(all));
  found.resize(all + 1);
  members.resize(all);
  storages.resize(all);
  for (Match3Slot* slot : board.AllSlots()) {
    int spot = (slot->Pos.X + 1) * stride + slot->Pos.Y + 1;
    slots[spot] = slot;
    spots.push_back(spot);
  }
}

void GroupsCreator::ReadCells() {
  for (int spot : spots) {
    Match3Slot* slot = slots[spot];
    slot->CurrentGroup = nullptr;
    const Match3Chip* chip = slot->Chip();
    if (!chip || !gameBoard.TappableSlots.Contains(slot->Index())) {
      colours[spot] = kTaken;
      continue;
    }
    const auto* colour = chip->GetComponent<ColorPieceMatchingComponent>();
    storages[spot] = chip->GetComponent<ChipStorageComponent>();
    waiting.Add(spot);
    colours[spot] = !colour ? kColourless : slot->IsComponentLocked(*colour) ? kLocked : uint8_t(colour->MatchingType);
  }
}

// A new piece draws the way of its rocket.
ChipStorageComponent* GroupsCreator::DrawRocket(Match3Slot& slot) {
  auto& storage = slot.Chip()->AddComponent<ChipStorageComponent>();
  storage.RocketIsHorizontal = random.NextBool();
  return &storage;
}

// Of the seed and all that it reaches through pieces of its colour, in the order in which they are found.
void GroupsCreator::MakeGroup(Group& group, int seed, bool turnsRocket) {
  const int next = stride;
  uint8_t* const free = colours.data();
  int* const spotsOfGroup = found.data();
  Match3Slot** const cells = &members[grouped];
  uint8_t wanted = std::exchange(free[seed], kTaken);
  group.matchingType = ChipMatching(wanted);
  if (wanted == kLocked) {
    group.matchingType = OnPiece<ColorPieceMatchingComponent>(slots[seed])->MatchingType;
    wanted = kNobodys;
  }
  size_t count = 0;
  spotsOfGroup[count++] = seed;
  // Whether a neighbour belongs is a coin toss, so this goes without a branch.
  auto look = [&](int spot) {
    const bool belongs = free[spot] == wanted;
    free[spot] |= uint8_t(-belongs);  // kTaken
    spotsOfGroup[count] = spot;
    count += belongs;
  };
  size_t horizontal = 0;
  for (size_t i = 0; i < count; ++i) {
    const int spot = spotsOfGroup[i];
    look(spot + next);  // right
    look(spot - 1);     // down
    look(spot - next);  // left
    look(spot + 1);     // up
    waiting.Remove(spot);
    cells[i] = slots[spot];
    cells[i]->CurrentGroup = &group;
    if (!storages[spot]) storages[spot] = DrawRocket(*cells[i]);
    horizontal += storages[spot]->RocketIsHorizontal;
  }
  group.Slots = {cells, count};
  grouped += count;
  if (!turnsRocket) return;
  // The group's rocket goes the other way than most of its pieces had it.
  const bool isHorizontal = 2 * horizontal == count ? random.NextBool() : 2 * horizontal < count;
  for (size_t i = 0; i < count; ++i) storages[spotsOfGroup[i]]->RocketIsHorizontal = isHorizontal;
}

void GroupsCreator::MakeGroups(bool groupDestroyed) {
  gameBoard.ForgetGroups();
  ReadCells();
  grouped = 0;
  for (int seed = waiting.First(0); seed >= 0; seed = waiting.First(seed)) {
    const uint32_t groupId = id++;
    if (colours[seed] == kColourless) {
      waiting.Remove(seed);
      continue;
    }
    Group& group = gameBoard.NewGroup();
    group.ID = groupId;
    MakeGroup(group, seed, groupDestroyed);
  }
}

}  // namespace lumora::puzzle
