#pragma once

#include <string>
#include <vector>

#include "puzzle/core/matching/match_pattern.h"

namespace lumora::puzzle {

// The shapes that count as a match in swap-and-match levels. EnchantedAfterMatchComponent knows them by name.
const std::vector<MatchPattern>& DefaultMatchPatterns();

// A match pattern as a grid of cells that can be set one by one. The pattern's cells count from its first set cell, row
// by row from the bottom. Unused in this game.
class PatternMask {
 public:
  PatternMask(int width, int height);
  // Cells beyond the pattern's own width and height are left out.
  explicit PatternMask(const MatchPattern& pattern);

  std::string Name = "New pattern";
  int Priority = 0;
  int MatchMeterPoints = 0;
  int Width() const { return width; }
  int Height() const { return height; }

  bool Get(int x, int y) const { return cells[size_t(x + y * width)]; }
  void Set(int x, int y, bool on) { cells[size_t(x + y * width)] = on; }
  MatchPattern Pattern() const;

  void UpdateSize(int newWidth, int newHeight);  // cells beyond it are lost
  bool Crop();                                   // to the set cells; false when there are none
  void MirrorHorizontal();                       // turns it upside down
  void MirrorVertical();                         // exchanges left and right
  void SwapAxis();

 private:
  template <class From>
  void Redraw(int newWidth, int newHeight, From from);

  int width, height;
  std::vector<bool> cells;
};

}  // namespace lumora::puzzle
