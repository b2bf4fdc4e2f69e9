#pragma once
#include "tools/art/people/skeleton.h"
#include "tools/art/product.h"
#include "tools/art/source.h"

namespace lumora::art {

// What all people have in common, as content/art/cast.json tells it:
//
//   "rest": a pose, from which all others begin
//   "moods": {"laugh": {"face": [parts that are lists of marks], "portrait": a pose}}     the first is the usual one
//   "moves": {"nod": {"number": 5, "length": 1, "loop": true, "keys": [[0, pose], [0.3, pose]]}}
//   "components": those of each person's template
//
// Each key changes the pose of the one before it, and a move that loops comes back to its first. A move may be "like"
// an earlier one. One with a "stride" walks so many cells in its length, and its legs move by themselves. One with a
// "number" is a gesture that the story can ask for.
class Cast {
 public:
  static constexpr const char* Bundle = "figures";  // holds the clips and the pictures that all need
  static constexpr const char* Wardrobe = "player_customization_module";

  struct Mood {
    std::string name;
    const Json* face;
    std::optional<Pose> portrait;
  };
  struct Move {
    std::string name;
    int number = 0;
    float length = 0, stride = 0;
    bool loop = false;
    std::vector<std::pair<float, Pose>> keys;
  };

  explicit Cast(const Source& source);  // which must outlive it; throws ArtError
  Json ClipOf(const Move& move) const;
  const Move* FindMove(std::string_view name) const;
  void Order(Product& product) const;

  const Source& source;
  Pose rest;
  std::vector<Mood> moods;
  std::vector<Move> moves;
  float walkingSpeed = 0;  // of the move "walk", in cells a second

 private:
  Move ReadMove(const std::string& name, const Json& written) const;
};

// The legs of a walk at a share of its round: the foot on the ground stays where it is while the figure goes on evenly.
Pose Striding(Pose pose, float stride, float share);

}  // namespace lumora::art
