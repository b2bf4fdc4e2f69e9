#pragma once
#include <map>
#include <string>
#include <vector>

#include "puzzle/pieces/testing.h"

namespace lumora {

// Compares a board on the screen with the one that its rules hold. Each answer is a list of what is wrong.
class BoardFaults {
 public:
  using Looks = std::map<std::string, std::vector<std::string>>;  // the pictures and texts of each cell

  explicit BoardFaults(TestBoard& board);  // before its level starts

  // The moment that the board takes a tap again, while effects may still fly: every piece is in its cell.
  std::vector<std::string> AtRest();

  // Waits until the last effect is over. Then the board looks like one that is newly built of the same pieces, with the
  // same stages, counts, nets, bubbles and carpets; no view is left over, and the goals show what was collected.
  std::vector<std::string> AfterAllEffects();

 private:
  std::string FaultOf(const puzzle::Match3Chip* chip, const ChipViewContainer* view, Vec2Int cell);
  float Off(const ChipViewContainer& view, Vec2Int cell);
  Looks LooksOfANewBoard();
  void AddViewsLeftBehind(std::vector<std::string>& faults);
  void AddWrongGoals(std::vector<std::string>& faults);

  TestBoard& board;
  TestBoard easel;  // where the new boards are built, of views that were never used
};

}  // namespace lumora
