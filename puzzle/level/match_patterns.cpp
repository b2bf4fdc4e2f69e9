/*
 * Supplies the fixed table of match shapes and an editable grid form of a pattern. A mask starts
 * blank or from a pattern, the whole-grid operations rebuild it through Redraw, and Pattern turns
 * it back into offsets. Cells lie row by row at x + y * width, so width, height and cells must
 * change together.
 */
#include "puzzle/level/match_patterns.h"

#include <algorithm>
#include <climits>

namespace lumora::puzzle {

const std::vector<MatchPattern>& DefaultMatchPatterns() {
  // Built on the first call and shared from then on. The last two numbers are MatchMeterPoints and
  // Priority, so angles and Ts, at priority 4, stand between lines of four (3) and lines of five
  // (5).
  static const std::vector<MatchPattern> patterns = {
      {{{0, 0}, {1, 0}, {2, 0}, {3, 0}, {4, 0}}, 5, 1, "5LineHorizontal", 5, 5},
      {{{0, 0}, {0, 1}, {0, 2}, {0, 3}, {0, 4}}, 1, 5, "5LineVertical", 5, 5},
      {{{0, 0}, {1, 0}, {2, 0}, {3, 0}}, 4, 1, "4LineHorizontal", 4, 3},
      {{{0, 0}, {0, 1}, {0, 2}, {0, 3}}, 1, 4, "4LineVertical", 4, 3},
      {{{0, 0}, {1, 0}, {2, 0}}, 3, 1, "3LineHorizontal", 3, 1},
      {{{0, 0}, {0, 1}, {0, 2}}, 1, 3, "3LineVertical", 3, 1},
      // Angles are named after where their arms go, the others after the way the T is turned.
      {{{0, 0}, {1, 0}, {2, 0}, {2, 1}, {2, 2}}, 3, 3, "AngleLeftTop", 5, 4},
      {{{0, 0}, {1, 0}, {2, 0}, {0, 1}, {0, 2}}, 3, 3, "AngleRightTop", 5, 4},
      {{{0, 0}, {0, 1}, {-2, 2}, {-1, 2}, {0, 2}}, 3, 3, "AngleLeftBot", 5, 4},
      {{{0, 0}, {0, 1}, {0, 2}, {1, 2}, {2, 2}}, 3, 3, "AngleRightBot", 5, 4},
      {{{0, 0}, {0, 1}, {-1, 2}, {0, 2}, {1, 2}}, 3, 3, "T-1", 5, 4},
      {{{0, 0}, {1, 0}, {2, 0}, {1, 1}, {1, 2}}, 3, 3, "T-2", 5, 4},
      {{{0, 0}, {0, 1}, {1, 1}, {2, 1}, {0, 2}}, 3, 3, "T-3", 5, 4},
      {{{0, 0}, {-2, 1}, {-1, 1}, {0, 1}, {0, 2}}, 3, 3, "T-4", 5, 4},
  };
  return patterns;
}

PatternMask::PatternMask(int width, int height)
    : width(std::max(width, 0)), height(std::max(height, 0)), cells(size_t(this->width) * size_t(this->height)) {}

PatternMask::PatternMask(const MatchPattern& pattern) : PatternMask(pattern.Width, pattern.Height) {
  Name = pattern.Name;
  Priority = pattern.Priority;
  MatchMeterPoints = pattern.MatchMeterPoints;
  // Offsets can be negative, so the smallest ones are moved to column and row 0. For T-4 minX is
  // -2, which puts {-2, 1} at (0, 1) and {0, 0} at (2, 0).
  int minX = INT_MAX, minY = INT_MAX;
  for (Vec2Int delta : pattern.Deltas) {
    minX = std::min(minX, delta.X);
    minY = std::min(minY, delta.Y);
  }
  for (Vec2Int delta : pattern.Deltas) {
    const int x = delta.X - minX, y = delta.Y - minY;
    if (x < width && y < height) Set(x, y, true);
  }
}

MatchPattern PatternMask::Pattern() const {
  MatchPattern pattern{{}, width, height, Name, MatchMeterPoints, Priority};
  // The size is that of the grid, blank margins included, so Crop has to come first for a tight
  // one. A mask with no set cells gives no offsets.
  Vec2Int first;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      if (!Get(x, y)) continue;
      if (pattern.Deltas.empty()) first = {x, y};
      pattern.Deltas.push_back({x - first.X, y - first.Y});
    }
  return pattern;
}

// Each new cell takes what `from` says about it.
template <class From>
void PatternMask::Redraw(int newWidth, int newHeight, From from) {
  // The new grid is filled apart from the old one because `from` still reads the old cells through
  // the old width.
  std::vector<bool> fresh(size_t(newWidth) * size_t(newHeight));
  for (int y = 0; y < newHeight; ++y)
    for (int x = 0; x < newWidth; ++x) fresh[size_t(x + y * newWidth)] = from(x, y);
  cells = std::move(fresh);
  width = newWidth;
  height = newHeight;
}

void PatternMask::UpdateSize(int newWidth, int newHeight) {
  // Get does not check its range, so the size test must come first. Added cells start unset.
  Redraw(newWidth, newHeight, [&](int x, int y) { return x < width && y < height && Get(x, y); });
}

bool PatternMask::Crop() {
  // The bounds start inside out, so right stays -1 when nothing is set and the grid is left as it
  // was.
  int left = width, right = -1, bottom = height, top = -1;
  for (int y = 0; y < height; ++y)
    for (int x = 0; x < width; ++x) {
      if (!Get(x, y)) continue;
      left = std::min(left, x), right = std::max(right, x);
      bottom = std::min(bottom, y), top = std::max(top, y);
    }
  if (right < 0) return false;
  Redraw(right - left + 1, top - bottom + 1, [&](int x, int y) { return Get(left + x, bottom + y); });
  return true;
}

void PatternMask::MirrorHorizontal() {
  Redraw(width, height, [&](int x, int y) { return Get(x, height - 1 - y); });
}
void PatternMask::MirrorVertical() {
  Redraw(width, height, [&](int x, int y) { return Get(width - 1 - x, y); });
}
void PatternMask::SwapAxis() {
  Redraw(height, width, [&](int x, int y) { return Get(y, x); });
}

}  // namespace lumora::puzzle
