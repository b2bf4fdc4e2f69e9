#include "engine/geometry/curve.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace lumora {

Curve Curve::Linear(float from, float to) {
  const float slope = to - from;
  return {{0, from, slope, slope}, {1, to, slope, slope}};
}

bool Curve::operator==(const Curve& other) const {
  return repeats == other.repeats && std::ranges::equal(keys, other.keys, [](const Key& a, const Key& b) {
           return a.time == b.time && a.value == b.value && a.in == b.in && a.out == b.out;
         });
}

float Curve::At(float time) const {
  if (keys.empty()) return 0;
  const float start = keys.front().time, span = keys.back().time - start;
  if (repeats && span > 0) time = start + (time - start) - std::floor((time - start) / span) * span;
  const auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
  if (next == keys.begin()) return keys.front().value;
  if (next == keys.end()) return keys.back().value;
  const Key &a = next[-1], &b = *next;
  if (std::isinf(a.out) || std::isinf(b.in)) return a.value;
  const float length = b.time - a.time, t = (time - a.time) / length, t2 = t * t, t3 = t2 * t;
  return a.value * (2 * t3 - 3 * t2 + 1) + b.value * (3 * t2 - 2 * t3) + a.out * length * (t3 - 2 * t2 + t) +
         b.in * length * (t3 - t2);
}

void Curve::Bend(const std::vector<std::optional<Shape>>& shapes) {
  const auto slope = [this](size_t i) {  // of the straight line from this key to the next
    return (keys[i + 1].value - keys[i].value) / std::max(keys[i + 1].time - keys[i].time, 1e-6f);
  };
  for (size_t i = 0; i < keys.size(); ++i) {
    if (!shapes[i]) continue;
    // A line that never overshoots: flat at the ends and at peaks, else no steeper than both neighbours allow.
    float smooth = 0;
    if (i > 0 && i + 1 < keys.size() && slope(i - 1) * slope(i) > 0)
      smooth = 2 * slope(i - 1) * slope(i) / (slope(i - 1) + slope(i));
    keys[i].in = keys[i].out = smooth;
  }
  for (size_t i = 0; i + 1 < keys.size(); ++i) {
    if (shapes[i] == Shape::Linear) {
      keys[i].out = slope(i);
      if (shapes[i + 1]) keys[i + 1].in = slope(i);
    } else if (shapes[i] == Shape::Step) {
      keys[i].out = std::numeric_limits<float>::infinity();
    }
  }
}

void FieldTraits<Curve>::Read(Curve& field, const Json& json, FieldReader& reader) {
  Curve curve;
  std::vector<std::optional<Curve::Shape>> shapes;
  if (json.IsObject()) {
    for (const Json::Member& member : json.Members()) {
      if (member.key == "repeats") {
        curve.repeats = member.value.Bool();
      } else if (member.key != "keys") {
        member.value.Fail('"' + member.key + "\" is not known here; expected one of: keys, repeats");
      }
    }
  }
  for (const Json& item : (json.IsObject() ? json.At("keys") : json).Items()) {
    const std::vector<Json>& parts = item.Items();
    if (parts.size() < 2 || parts.size() > 4) item.Fail("expected [time, value] with a shape or two slopes");
    Curve::Key key{parts[0].Float(), parts[1].Float()};
    if (!curve.keys.empty() && key.time < curve.keys.back().time) parts[0].Fail("keys must stand in the order of time");
    std::optional<Curve::Shape> shape;
    if (parts.size() == 4) {
      key.in = parts[2].Float();
      key.out = parts[3].Float();
    } else {
      FieldTypeOf<Curve::Shape>().read(&shape.emplace(), parts.size() == 3 ? parts[2] : Json("Smooth"), reader);
    }
    shapes.push_back(shape);
    curve.keys.push_back(key);
  }
  curve.Bend(shapes);
  field = std::move(curve);
}

void FieldTraits<Curve>::Write(const Curve& field, JsonWriter& out) {
  out.BeginObject();
  out.Key("keys");
  out.BeginList();
  for (const Curve::Key& key : field.keys) {
    out.BeginList();
    out.Double(key.time);
    out.Double(key.value);
    if (std::isinf(key.out)) {
      out.Text("Step");
    } else {
      out.Double(key.in);
      out.Double(key.out);
    }
    out.EndList();
  }
  out.EndList();
  out.Key("repeats");
  out.Bool(field.repeats);
  out.EndObject();
}

}  // namespace lumora
