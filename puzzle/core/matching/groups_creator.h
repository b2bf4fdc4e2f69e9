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
  // Shows each cell's group, right after they were made.
  void AddViewResults(GameBoardResults& results) const;

 private:
  // A colour, or why a cell has none to offer.
  enum class Paint : uint8_t { Locked = 0xFD, Colourless, Taken };
  struct Cell {
    Match3Slot* slot;
    ChipStorageComponent* storage;  // of its piece; null for a new one
  };

  // Each is called in one place only and many times a turn.
  [[gnu::always_inline]] inline void ReadCells();
  [[gnu::always_inline]] inline bool IsAlone(int seed) const;
  [[gnu::always_inline]] inline ChipStorageComponent& Join(Group& group, int spot);
  [[gnu::always_inline]] inline void Gather(Group& group, int seed, Match3Slot** slots, bool turnsRocket);

  Match3GameBoard& gameBoard;
  Match3Random& random;
  uint32_t id = 0;  // of the next group; never starts over

  // By spot: the cells column by column with a border around the board, so that every cell has four neighbours.
  int stride;
  std::vector<Cell> cells;
  std::vector<Paint> paints;  // what may still join a group
  SlotSet waiting;            // pieces that have no group yet
  std::vector<int> spots;     // of all cells

  std::vector<int> found;            // the spots of the group being made
  std::vector<Match3Slot*> members;  // the cells of one group after the other
};

}  // namespace lumora::puzzle
