#pragma once
#include <string_view>
#include <vector>

#include "tools/art/painting/forms.h"

namespace lumora::art {

// The sides of a thing. One sees its top, its front (which looks down to the right) and its left side.
enum class Side { Front, Left, Top };
// From a side's flat coordinates and the depth behind it to x, y and z: those of the front are x and z, of the left
// side y and z, of the top x and y.
Matrix FromSide(Side side);

// Something painted on a solid.
struct Mark {
  Outline outline;
  Color color;       // less than opaque lets the solid shine through
  float stroke = 0;  // the width of its line; 0 fills it
  Side side = Side::Front;
  Vec2 offset;
  bool mirrored = false;  // in its first coordinate

  // From 0 to 1; `blur` is the width of its edge.
  float Cover(Vec2 point, float blur) const;
};

// What runs over all of a solid.
struct Pattern {
  enum class Kind { None, Planks, Boards, Bricks, Stones, Shingles, Tiles, Checks, Stripes, Bands, Ribs, Dots, Lawn };
  static constexpr std::string_view Names[] = {"none",   "planks",  "boards", "bricks", "stones", "shingles", "tiles",
                                               "checks", "stripes", "bands",  "ribs",   "dots",   "lawn"};
  Kind kind = Kind::None;
  float size = 0.25f;  // of a plank's width, a brick's height, a tile
  Color second;        // of joints, stripes and dots
  Vec3 axis;           // ribs run around it
  Vec2 period;         // in cells, after which its chances come again; 0: never
};

// One shape of a list at its place, ready to be drawn.
struct Solid {
  Form form;
  Color color;
  Pattern pattern;
  std::vector<Mark> marks;
  Matrix toOwn;  // to the coordinates in which it was written, which are those of its pattern and marks
  bool glows = false, hasLine = true;
  bool isLeaves = false, isSkin = false;  // take the light in their own way
  bool isWorn = false;

  void Move(const Matrix& by);
  // Its colour without light, at a point of its skin.
  Color ColorAt(Vec3 point, Vec3 normal, float blur) const;
};
using Solids = std::vector<Solid>;

// Leaves over a ball, or the places between them for so many flowers or fruits.
Form Leaves(Vec3 middle, Vec3 radii, bool sparse);
std::vector<Matrix> PlacesOnLeaves(Vec3 middle, Vec3 radii, int count);

// Years without care: colours fade, lights go out and leaves wither; stains, dust and cracks come.
void Wear(Solid& solid);

}  // namespace lumora::art
