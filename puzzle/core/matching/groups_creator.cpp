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
}  // namespace

GroupsCreator::GroupsCreator(Match3GameBoard& board, Match3Random& random)
    : gameBoard(board), random(random), stride(board.Height() + 2) {
  size_t all = size_t(board.Width() + 2) * size_t(stride);
  slots.resize(all);
  colours.resize(all, kTaken);
  found.resize(all + 1);
  members.resize(all);
  storages.resize(all);
  for (Match3Slot* slot : board.AllSlots()) {
    int spot = (slot->Pos.X + 1) * stride + slot->Pos.Y + 1;
    slots[spot] = slot;
    spots.push_back(spot);
  }
}

void GroupsCreator::ReadColours() {
  for (int spot : spots) {
    Match3Slot* slot = slots[spot];
    slot->CurrentGroup = nullptr;
    const Match3Chip* chip = slot->Chip();
    if (!chip || !gameBoard.TappableSlots.Contains(slot->Index())) {
      colours[spot] = kTaken;
      continue;
    }
    const auto* colour = chip->Colour();
    colours[spot] = !colour ? kColourless : colour->IsComponentLocked() ? kLocked : uint8_t(colour->MatchingType);
  }
}

// Writes down the spots of the seed's group and returns how many it has. Cells before the seed, to its left or below,
// are in groups already.
size_t GroupsCreator::Find(int seed, int* group) {
  const int next = stride;
  uint8_t* free = colours.data();
  uint8_t wanted = std::exchange(free[seed], kTaken);
  group[0] = seed;
  if (wanted == kLocked) return 1;
  size_t count = 1;
  // Whether a neighbour belongs is a coin toss, so this goes without a branch.
  auto look = [&](int spot) {
    bool belongs = free[spot] == wanted;
    free[spot] |= uint8_t(-belongs);  // kTaken
    group[count] = spot;
    count += belongs;
  };
  look(seed + next);  // right
  look(seed + 1);     // up
  for (size_t i = 1; i < count; ++i) {
    int spot = group[i];
    look(spot + next);  // right
    look(spot - 1);     // down
    look(spot - next);  // left
    look(spot + 1);     // up
  }
  return count;
}

// Makes a group of those that were found from `first` on. New pieces draw the way of their rocket. Returns how many
// more members have a horizontal one than a vertical one.
int GroupsCreator::Join(Group& group, size_t first, size_t count) {
  int balance = 0;
  for (size_t i = 0; i < count; ++i) {
    Match3Slot* slot = slots[found[first + i]];
    slot->CurrentGroup = &group;
    members[first + i] = slot;
    auto* storage = slot->Chip()->Storage();
    if (!storage) {
      storage = &slot->Chip()->AddComponent<ChipStorageComponent>();
      storage->RocketIsHorizontal = random.NextBool();
    }
    balance += storage->RocketIsHorizontal ? 1 : -1;
    storages[i] = storage;
  }
  group.Slots = std::span(members).subspan(first, count);
  return balance;
}

// The group's rocket goes the other way than most of its pieces had it.
void GroupsCreator::TurnRockets(size_t count, int balance) {
  bool isHorizontal = balance == 0 ? random.NextBool() : balance < 0;
  for (size_t i = 0; i < count; ++i) storages[i]->RocketIsHorizontal = isHorizontal;
}

void GroupsCreator::MakeGroups(bool groupDestroyed) {
  gameBoard.ForgetGroups();
  ReadColours();
  size_t grouped = 0;
  for (int seed : spots) {
    if (colours[seed] == kTaken) continue;
    uint32_t groupId = id++;
    if (colours[seed] == kColourless) continue;
    Group& group = gameBoard.NewGroup();
    group.ID = groupId;
    group.matchingType = slots[seed]->Chip()->Colour()->MatchingType;
    size_t count = Find(seed, &found[grouped]);
    int balance = Join(group, grouped, count);
    if (groupDestroyed) TurnRockets(count, balance);
    grouped += count;
  }
}

}  // namespace lumora::puzzle
