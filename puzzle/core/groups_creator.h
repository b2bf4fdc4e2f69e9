#pragma once

#include <vector>

#include "puzzle/core/board.h"
#include "puzzle/core/random.h"

namespace lumora::puzzle {

// Splits the pieces on the board into tap groups: touching pieces that match one another. It also keeps on every piece
// the way a rocket made from its group would fly.
class GroupsCreator {
 public:
  GroupsCreator(Match3GameBoard& board, Match3Random& random) : gameBoard(board), random(random) {}

  // Makes all groups anew. After a destruction each group decides on its rocket's way again; otherwise only pieces that
  // have none yet draw one.
  void MakeGroups(bool groupDestroyed);

 private:
  void ReadColours();
  int Fill(Group& group, Match3Slot& seed);  // returns how many more members are horizontal than vertical
  bool DecideHorizontalRocket(int balance);

  Match3GameBoard& gameBoard;
  Match3Random& random;
  uint32_t id = 0;               // of the next group; never starts over
  std::vector<uint8_t> colours;  // what may still join a group, by cell, with a border around the board
};

}  // namespace lumora::puzzle
