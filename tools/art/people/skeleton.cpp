/*
 * Holds the table of bones and turns a pose into rotations, positions and places. Changed lays
 * written angles over an existing pose; RotationOf and PositionOf translate them for the engine,
 * and PlaceOf chains the results from a bone up to Body.
 */
#include "tools/art/people/skeleton.h"

#include "tools/art/source.h"

namespace lumora::art {

// The order matters: a bone's Id is its index, parents precede children, shin and foot follow
// their thigh (Striding adds 1 and 2), and the legs come last.
const std::array<Bone, Bone::Count> Bone::All{{
    {"Body", Body, {}},
    {"Size", Body, {}},
    {"Hips", Size, {0, 0, HipHeight}, "hips"},
    {"Skirt", Hips, {0, 0, 0.06f}, "skirt"},
    {"Chest", Hips, {0, 0, 0.06f}, "chest"},
    {"Head", Chest, {0, 0, 0.42f}, "head"},
    {"Skull", Head, {0, 0, 0.25f}},
    {"ArmL", Chest, {0.175f, 0, 0.28f}, "armL", "arms", 1},
    {"ForearmL", ArmL, {0, 0, -0.17f}, "forearmL", "forearms", 1},
    {"ArmR", Chest, {-0.175f, 0, 0.28f}, "armR", "arms", -1},
    {"ForearmR", ArmR, {0, 0, -0.17f}, "forearmR", "forearms", -1},
    {"LegL", Hips, {0.095f, 0, 0}, "legL", "legs", 1},
    {"ShinL", LegL, {0, 0, -ThighLength}, "shinL", "shins", 1},
    {"FootL", ShinL, {0, 0, -ShinLength}, "footL", "feet", 1},
    {"LegR", Hips, {-0.095f, 0, 0}, "legR", "legs", -1},
    {"ShinR", LegR, {0, 0, -ThighLength}, "shinR", "shins", -1},
    {"FootR", ShinR, {0, 0, -ShinLength}, "footR", "feet", -1},
}};

std::string Bone::PathOf(Id id) { return id == Body ? All[id].name : PathOf(All[id].parent) + '/' + All[id].name; }

Vec3 Bone::JointOf(Id id, float girth) { return ToEngine.Point(All[id].joint * Vec3(girth, 1, 1)); }

Pose Pose::Changed(const Json& changes) const {
  Pose pose = *this;
  for (const auto& [key, value] : changes.Members()) {
    if (key == "lift") {
      pose.lift = value.Float();
    } else if (key == "shift") {
      pose.shift = ReadVec3(value);
    } else if (key == "face") {
      pose.face = value.Text();
    } else {
      bool known = false;
      for (int id = 0; id < Bone::Count; ++id)
        if (!key.empty() && (key == Bone::All[id].key || key == Bone::All[id].pair)) {
          // Replaces all three angles; a single number sets the first and clears the others. A
          // later key wins, so "armL" can follow "arms".
          pose.angles[id] = value.IsList() ? ReadVec3(value) : Vec3(value.Float(), 0);
          known = true;
        }
      if (!known) value.Fail("there is no bone \"" + key + '"');
    }
  }
  return pose;
}

// Mirrors the second and third angle: 20, 10, 0 for both arms become -20, 10, 0 on the left and
// -20, -10, 0 on the right.
Vec3 Pose::RotationOf(Bone::Id id) const {
  const float side = Bone::All[id].side;
  if (side) return angles[id] * Vec3(-1, side, -side);
  return id == Bone::Skirt ? angles[id] * Vec3(-1, 1, 1) : angles[id];  // what hangs swings the other way
}

Vec3 Pose::PositionOf(Bone::Id id, float girth) const {
  return Bone::JointOf(id, girth) + ToEngine.Point(id == Bone::Body ? shift : Vec3(0, 0, id == Bone::Hips ? lift : 0));
}

Matrix Pose::PlaceOf(Bone::Id id, float girth) const {
  const Matrix own = Matrix::Make(PositionOf(id, girth), Quaternion::FromEuler(RotationOf(id)), {1, 1, 1});
  return id == Bone::Body ? own : PlaceOf(Bone::All[id].parent, girth) * own;
}

}  // namespace lumora::art
