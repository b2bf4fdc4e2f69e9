/*
 * Splits the board into groups by flood fill over a grid of one byte per cell. ReadColours fills
 * the grid, then MakeGroups walks the cells and lets Fill grow a group from each one not yet
 * taken. Fill marks the cells it takes in the same grid, so no cell enters two groups. Along the
 * way it counts how the members' stored rocket directions lean, and MakeGroups may turn them by
 * that count.
 */
#include "puzzle/core/groups_creator.h"

#include "puzzle/core/colour.h"
#include "puzzle/core/matching_group.h"

namespace lumora::puzzle {

namespace {
// Beside the colours:
constexpr uint8_t kTaken = 0xFF;       // in a group already, or no piece
constexpr uint8_t kColourless = 0xFE;  // a piece that never forms a group
constexpr uint8_t kLocked = 0xFD;      // a colour that matches nothing for now
}  // namespace

void GroupsCreator::ReadColours() {
  int stride = gameBoard.Height() + 2;
  // The border of one cell on each side stays kTaken, so Fill can look at all four neighbours
  // without a range check. With height 9 the stride is 11: cell (0, 0) lies at 12 and its left
  // neighbour at 1, in the border.
  colours.assign(size_t(gameBoard.Width() + 2) * stride, kTaken);
  for (const Match3Slot* slot : gameBoard.AllSlots()) {
    const Match3Chip* chip = slot->Chip();
    if (!chip || !slot->HasComponent<MatchingGroupComponent>()) continue;
    const auto* colour = chip->GetComponent<ColorPieceMatchingComponent>();
    colours[(slot->Pos.X + 1) * stride + slot->Pos.Y + 1] = !colour ? kColourless
                                                            : colour->IsComponentLocked()
                                                                ? kLocked
                                                                : uint8_t(colour->MatchingType);
  }
}

void GroupsCreator::MakeGroups(bool groupDestroyed) {
  gameBoard.ForgetGroups();
  ReadColours();
  int stride = gameBoard.Height() + 2;
  for (Match3Slot* seed : gameBoard.AllSlots()) {
    uint8_t colour = colours[(seed->Pos.X + 1) * stride + seed->Pos.Y + 1];
    if (colour == kTaken) continue;
    // A colourless piece uses up a number too, though it gets no group.
    uint32_t groupId = id++;
    if (colour == kColourless) continue;
    Group& group = gameBoard.NewGroup();
    group.ID = groupId;
    group.matchingType = seed->Chip()->GetComponent<ColorPieceMatchingComponent>()->MatchingType;
    int balance = Fill(group, *seed);
    if (!groupDestroyed) continue;
    // A balance of 3 gives vertical, -2 gives horizontal, and 0 is drawn at random.
    bool isHorizontal = DecideHorizontalRocket(balance);
    for (Match3Slot* slot : group.Slots) {
      slot->Chip()->GetComponent<ChipStorageComponent>()->RocketIsHorizontal = isHorizontal;
    }
  }
}

int GroupsCreator::Fill(Group& group, Match3Slot& seed) {
  constexpr Vec2Int kNeighbours[] = {Vec2Int::Right, Vec2Int::Down, Vec2Int::Left, Vec2Int::Up};
  int stride = gameBoard.Height() + 2;
  int balance = 0;
  auto take = [&](Match3Slot* slot, uint8_t& colour) {
    colour = kTaken;
    slot->CurrentGroup = &group;
    group.Slots.push_back(slot);
    auto* storage = slot->Chip()->GetComponent<ChipStorageComponent>();
    if (!storage) {
      storage = &slot->Chip()->AddComponent<ChipStorageComponent>();
      storage->RocketIsHorizontal = random.NextBool();
    }
    balance += storage->RocketIsHorizontal ? 1 : -1;
  };
  uint8_t& seedColour = colours[(seed.Pos.X + 1) * stride + seed.Pos.Y + 1];
  // Copied first, because take overwrites the cell that seedColour refers to.
  uint8_t wanted = seedColour;
  take(&seed, seedColour);
  // Locked pieces share one value, so without this stop two that touch would form a group.
  if (wanted == kLocked) return balance;
  // The member list is also the queue of the search: it grows while the loop runs, hence the
  // index. The order of kNeighbours decides the order of members and thereby of random draws.
  for (size_t i = 0; i < group.Slots.size(); ++i) {
    Vec2Int from = group.Slots[i]->Pos;
    for (Vec2Int step : kNeighbours) {
      Vec2Int to = from + step;
      uint8_t& colour = colours[(to.X + 1) * stride + to.Y + 1];
      if (colour == wanted) take(gameBoard[to], colour);
    }
  }
  return balance;
}

// A group that leans one way gets the other.
bool GroupsCreator::DecideHorizontalRocket(int balance) { return balance == 0 ? random.NextBool() : balance < 1; }

}  // namespace lumora::puzzle
