#pragma once
#include <array>
#include <string>

#include "base/json.h"
#include "tools/art/painting/painter.h"

// What all figures share, so that one set of clips moves them all. Shapes are written in cells for a figure that looks
// to the front (-y); the engine's figure stands on its origin with y up, looks along z, and measures in world units.
namespace lumora::art {

inline constexpr Matrix ToEngine{{-CellEdge, 0, 0}, {0, 0, -CellEdge}, {0, CellEdge, 0}};
inline constexpr float HipHeight = 0.5f, ThighLength = 0.21f, ShinLength = 0.21f;

struct Bone {
  enum Id {
    Body,
    Size,
    Hips,
    Skirt,
    Chest,
    Head,
    Skull,
    ArmL,
    ForearmL,
    ArmR,
    ForearmR,
    LegL,
    ShinL,
    FootL,
    LegR,
    ShinR,
    FootR,
    Count
  };
  const char* name;  // of its object
  Id parent;
  Vec3 joint;             // in cells from its parent's
  const char* key = "";   // what poses and clothes call it
  const char* pair = "";  // what they call it together with its twin
  int side = 0;           // 1 on the figure's left, which is toward +x, and -1 on its right

  static const std::array<Bone, Count> All;  // parents first
  static std::string PathOf(Id id);          // from the figure's object
  static Vec3 JointOf(Id id, float girth);   // in the engine's terms
};

// How a figure stands at one moment. It is written as the changes to another pose:
//
//   {"head": [5, 0, -8], "arms": [20, 0, 30], "forearmR": 60, "lift": -0.05, "shift": [0, 0.5, 0.4], "face": "laugh"}
//
// Bones take degrees: forward (alone, if there is one number), around their length, and outward or to the side. "lift"
// raises the hips; "shift" carries the whole figure by cells of the map, however large it is.
struct Pose {
  std::array<Vec3, Bone::Count> angles{};
  float lift = 0;
  Vec3 shift;
  std::string face;

  Pose Changed(const Json& changes) const;
  Vec3 RotationOf(Bone::Id id) const;  // as the engine turns its object
  Vec3 PositionOf(Bone::Id id, float girth) const;
  Matrix PlaceOf(Bone::Id id, float girth) const;  // from the bone to the figure, in the engine's terms
};

}  // namespace lumora::art
