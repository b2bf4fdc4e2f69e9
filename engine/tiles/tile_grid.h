#pragma once
#include "engine/geometry/vec3int.h"
#include "engine/objects/object.h"

namespace lumora {

// Divides the space of the tile maps at and below its object into cells. A cell's place is its least corner; a
// fractional cell is a point within one: (2.5, 0.5) is the middle of (2, 0).
class TileGrid final : public Component {
 public:
  enum class Shape {
    Rectangle,
    Isometric,  // diamonds as wide and high as the cell's size; x leads up to the right, y up to the left
  };
  enum class Plane {
    XY,  // upright, as pictures are
    XZ,  // flat on the ground: the cells' y runs along z, their z upwards
  };
  Shape shape = Shape::Rectangle;
  Plane plane = Plane::XY;
  Vec3 cellSize{1, 1, 1};  // with a z of 0 all cells have the z 0

  Vec3 CellToLocal(Vec3 cell) const;
  Vec3 LocalToCell(Vec3 point) const;
  // The cell in which a fractional one lies. What rounding left just short of a border is beyond it, so a cell's own
  // place always leads back to it.
  static Vec3Int Whole(Vec3 cell);

  void Describe(Fields& fields) override;
  void CheckContent(ContentCheck& check) const override;
};

template <>
inline constexpr std::string_view EnumNames<TileGrid::Shape>[] = {"Rectangle", "Isometric"};
template <>
inline constexpr std::string_view EnumNames<TileGrid::Plane>[] = {"XY", "XZ"};

}  // namespace lumora
