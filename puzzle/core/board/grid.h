#pragma once

#include <cstddef>
#include <utility>
#include <vector>

namespace lumora::puzzle {

// A rectangle of things, addressed by column and row; they lie in memory column by column, from the bottom up.
template <class T>
class Grid {
 public:
  Grid() = default;
  Grid(int width, int height) : width(width), height(height), cells(size_t(width) * size_t(height)) {}

  int Width() const { return width; }
  int Height() const { return height; }
  bool Empty() const { return cells.empty(); }
  bool Contains(int x, int y) const { return unsigned(x) < unsigned(width) && unsigned(y) < unsigned(height); }
  T& operator()(int x, int y) { return cells[size_t(x) * height + y]; }
  const T& operator()(int x, int y) const { return cells[size_t(x) * height + y]; }

  auto begin() { return cells.begin(); }
  auto end() { return cells.end(); }
  auto begin() const { return cells.begin(); }
  auto end() const { return cells.end(); }

 private:
  int width = 0;
  int height = 0;
  std::vector<T> cells;
};

}  // namespace lumora::puzzle
