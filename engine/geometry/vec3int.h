#pragma once
#include <compare>
#include <string>

#include "engine/objects/describe.h"

namespace lumora {

// A whole cell of a grid, or a step between two. Ordered by x, then y, then z.
struct Vec3Int {
  int x = 0, y = 0, z = 0;

  friend Vec3Int operator+(Vec3Int a, Vec3Int b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend Vec3Int operator-(Vec3Int a, Vec3Int b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  auto operator<=>(const Vec3Int&) const = default;
  Vec3 ToVec3() const { return Vec3(x, y, z); }
  std::string Text() const;  // "(3, -2, 0)"
};

// Documents write [3, -2, 0], or [3, -2].
template <>
struct FieldTraits<Vec3Int> {
  static void Read(Vec3Int& field, const Json& json, FieldReader& reader);
  static void Write(const Vec3Int& field, JsonWriter& out);
};

}  // namespace lumora
