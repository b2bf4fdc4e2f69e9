/*
 * Lists the cells that a size covers from an anchor, and the eight cells around one.
 */
#include "story/groundwork/map_kinds.h"

#include <algorithm>

namespace lumora {

std::vector<Vec3Int> CellsSpanned(Vec3Int anchor, Vec3Int size) {
  std::vector<Vec3Int> cells;
  // The far end is left out: from (5, 5), a size of (-2, 1) gives (3, 5) and (4, 5). A 0 on either
  // axis gives no cells.
  for (int x = std::min(0, size.x); x < std::max(0, size.x); ++x)
    for (int y = std::min(0, size.y); y < std::max(0, size.y); ++y) cells.push_back({anchor.x + x, anchor.y + y});
  return cells;
}

std::vector<Vec3Int> CellsSpanned(Vec3Int anchor, const std::vector<Vec3Int>& sizes) {
  std::vector<Vec3Int> cells;
  for (const Vec3Int size : sizes) std::ranges::copy(CellsSpanned(anchor, size), std::back_inserter(cells));
  return cells;
}

std::array<Vec3Int, 8> NeighboursOf(Vec3Int cell) {
  std::array<Vec3Int, 8> cells{{{0, 1}, {1, 1}, {1, 0}, {-1, 1}, {1, -1}, {-1, 0}, {-1, -1}, {0, -1}}};
  // Flat drops the z of the cell, so the neighbours stay at z 0.
  for (Vec3Int& neighbour : cells) neighbour = neighbour + Flat(cell);
  return cells;
}

}  // namespace lumora
