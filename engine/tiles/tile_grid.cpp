#include "engine/tiles/tile_grid.h"

#include <utility>

#include "engine/assets/content_check.h"

namespace lumora {

Vec3 TileGrid::CellToLocal(Vec3 cell) const {
  if (shape == Shape::Isometric) cell = {(cell.x - cell.y) / 2, (cell.x + cell.y) / 2, cell.z};
  Vec3 point = cell * cellSize;
  if (plane == Plane::XZ) std::swap(point.y, point.z);
  return point;
}

Vec3 TileGrid::LocalToCell(Vec3 point) const {
  if (plane == Plane::XZ) std::swap(point.y, point.z);
  const auto count = [](float length, float size) { return size ? length / size : 0; };
  const Vec3 cell{count(point.x, cellSize.x), count(point.y, cellSize.y), count(point.z, cellSize.z)};
  return shape == Shape::Isometric ? Vec3(cell.y + cell.x, cell.y - cell.x, cell.z) : cell;
}

Vec3Int TileGrid::Whole(Vec3 cell) {
  const auto whole = [](float number) { return static_cast<int>(std::floor(number + 0.001f)); };
  return {whole(cell.x), whole(cell.y), whole(cell.z)};
}

void TileGrid::Describe(Fields& fields) {
  fields("shape", shape);
  fields("plane", plane);
  fields("cellSize", cellSize);
}

void TileGrid::CheckContent(ContentCheck& check) const {
  if (cellSize.x <= 0 || cellSize.y <= 0) check.Refuse(*this, "a cell needs a width and a height");
}

}  // namespace lumora
