#pragma once

#include <vector>

#include "puzzle/core/board/board.h"
#include "puzzle/core/support/random.h"

namespace lumora::puzzle {

class ChipStorageComponent;

// Splits the pieces on the board into tap groups: touching pieces that match one another. It also keeps on every piece
// the way a rocket made from its group would fly.
class GroupsCreator {
 public:
  GroupsCreator(Match3GameBoard& board, Match3Random& random);

  // Makes all groups anew. After a destruction each group decides on its rocket's way again; otherwise only pieces that
  // have none yet draw one.
  void MakeGroups(bool groupDestroyed);

 private:
  // Each is called in one place only and many times a turn.
  inline void ReadCells();
  inline void MakeGroup(Group& group, int seed, bool turnsRocket);
  ChipStorageComponent* DrawRocket(Match3Slot& slot);

  Match3GameBoard& gameBoard;
  Match3Random& random;
  uint32_t id = 0;  // of the next group; never starts over

  // By spot: the cells column by column with a border around the board, so that every cell has four neighbours.
  int stride;
  std::vector<Match3Slot*> slots;
  std::vector<uint8_t> colours;                 // what may still join a group
  std::vector<ChipStorageComponent*> storages;  // null for a new piece
  std::vector<int> spots;                       // of all cells
  SlotSet waiting;                              // the spots of the pieces that have no group yet

  std::vector<int> found;            // the spots of the group being made
  std::vector<Match3Slot*> members;  // the cells of one group after the other
  size_t grouped = 0;                // how many
};

}  // namespace lumora::puzzle
