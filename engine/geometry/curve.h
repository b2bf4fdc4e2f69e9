#pragma once
#include <initializer_list>
#include <vector>

#include "engine/objects/describe.h"

namespace lumora {

// A smooth line through keys: an easing, or one channel of an animation. Documents write it as a list of keys
//
//   [[0, 0], [0.4, 1.2], [1, 1, "Linear"], [2, 0]]
//
// each [time, value], optionally with how the line goes on from there: "Smooth" (which it does anyway: it never passes
// beyond the keys, and rests at its peaks), "Linear" or "Step", or else with the slopes before and after the key. As an
// object, {"keys": [...], "repeats": true} starts anew beyond its ends instead of keeping the last value.
class Curve {
 public:
  struct Key {
    float time = 0, value = 0;
    float in = 0, out = 0;  // slopes before and after; an infinite one keeps the value until the next key
  };
  std::vector<Key> keys;  // in the order of time
  bool repeats = false;

  Curve() = default;
  Curve(std::initializer_list<Key> keys) : keys(keys) {}
  static Curve Linear(float from = 0, float to = 1);  // over the times 0 to 1

  float At(float time) const;  // 0 without keys
  float Length() const { return keys.empty() ? 0 : keys.back().time; }
  bool operator==(const Curve& other) const;

  enum class Shape { Smooth, Linear, Step };
  // Sets the slopes by the shape of the line after each key; keys without one are left alone.
  void Bend(const std::vector<std::optional<Shape>>& shapes);
};

template <>
inline constexpr std::string_view EnumNames<Curve::Shape>[] = {"Smooth", "Linear", "Step"};

template <>
struct FieldTraits<Curve> {
  static void Read(Curve& field, const Json& json, FieldReader& reader);
  static void Write(const Curve& field, JsonWriter& out);
};

}  // namespace lumora
