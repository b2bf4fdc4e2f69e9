#pragma once
#include <span>
#include <vector>

#include "tools/art/painting/outline.h"

// The forms that everything is built of, as triangles. Lengths are in cells: x runs up to the right, y up to the left,
// and z upward. `detail` is 1 for a picture, and less for what the game has to move in each frame.
namespace lumora::art {

struct Form {
  struct Corner {
    Vec3 position, normal;
  };
  std::vector<Corner> corners;
  std::vector<uint32_t> triangles;  // three corners each, counter-clockwise as seen from outside

  void Add(const Form& other);
  void Move(const Matrix& by);  // which may stretch and mirror
  void Weld();                  // corners that are alike become one, and those of no triangle go
  Vec3 Middle() const;          // of the box around it
};

Form Box(Vec3 corner, Vec3 size, float round, float detail = 1);
Form Ball(Vec3 middle, Vec3 radii, float detail = 1);
// A profile of radius and height, from below, turned around z. It is bent smoothly, but keeps its sharp corners. With
// `sides` it has so many flat faces, and the radius reaches to the middle of each.
Form Lathe(std::span<const Vec2> profile, int sides = 0, float detail = 1);
// A smooth line through the points, with round ends. The radii are spread evenly along it.
Form Tube(std::span<const Vec3> points, std::span<const float> radii, float detail = 1);
// The outline in x and y, from z = 0 to the thickness.
Form Slab(const Outline& outline, float thickness);

inline Matrix Moved(Vec3 by) { return {.origin = by}; }
inline Matrix Scaled(Vec3 by) { return {{by.x, 0, 0}, {0, by.y, 0}, {0, 0, by.z}}; }
Matrix Turned(Vec3 degrees);   // around x, then y, then z
Matrix Pointing(Vec3 toward);  // turns z into this direction

}  // namespace lumora::art
