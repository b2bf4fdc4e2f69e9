/*
 * Carries out the rotations, affine transformations, colours and rectangles declared in math.h.
 * Euler angles become a quaternion, Slerp blends quaternions, and Matrix::Make turns one into
 * columns that move points and boxes. The formulas for rotating and for making a matrix need
 * quaternions of length 1; Slerp restores that length after blending.
 */
#include "engine/geometry/math.h"

#include <cstdio>

namespace lumora {

// The product turns by b first and then by a, so swapping the factors gives another rotation.
Quaternion operator*(const Quaternion& a, const Quaternion& b) {
  return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
          a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
}

Vec3 operator*(const Quaternion& q, Vec3 v) {
  const Vec3 axis{q.x, q.y, q.z};
  const Vec3 t = Cross(axis, v) * 2;
  return v + t * q.w + Cross(axis, t);
}

Quaternion Quaternion::FromEuler(Vec3 degrees) {
  const Vec3 half = degrees * (DegreesToRadians / 2);
  const Quaternion aroundX{std::sin(half.x), 0, 0, std::cos(half.x)};
  const Quaternion aroundY{0, std::sin(half.y), 0, std::cos(half.y)};
  const Quaternion aroundZ{0, 0, std::sin(half.z), std::cos(half.z)};
  // The rightmost factor acts first: z, then x, then y. Euler() undoes just this order, so both
  // must change together.
  return aroundY * aroundX * aroundZ;
}

Vec3 Quaternion::Euler() const {
  // Rounding can push the sine slightly beyond 1, where asin would give NaN.
  const float sine = std::clamp(2 * (w * x - y * z), -1.0f, 1.0f);
  Vec3 radians;
  radians.x = std::asin(sine);
  // The arguments of both atan2 calls shrink with the cosine of x, so near 90 degrees they say
  // nothing. There z stays 0 and y takes the whole remaining turn.
  if (std::abs(sine) < 0.99999f) {
    radians.y = std::atan2(2 * (w * y + x * z), 1 - 2 * (x * x + y * y));
    radians.z = std::atan2(2 * (w * z + x * y), 1 - 2 * (x * x + z * z));
  } else {  // looking straight up or down, only the sum of the other two turns is known
    radians.y = std::atan2(2 * (w * y - x * z), 1 - 2 * (y * y + z * z));
  }
  // -90 becomes 270, but a rounding error such as -0.00001 becomes 0 instead of nearly 360.
  const auto positive = [](float angle) {
    const float degrees = angle / DegreesToRadians;
    return degrees < -1e-4f ? degrees + 360 : std::max(degrees, 0.0f);
  };
  return {positive(radians.x), positive(radians.y), positive(radians.z)};
}

Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t) {
  float cosine = a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
  // q and -q are the same rotation. With a cosine of -0.5, b enters negated and the blend spans
  // the angle of 0.5 instead, which is the shorter way.
  const float sign = cosine < 0 ? -1.0f : 1.0f;
  cosine *= sign;
  float from = 1 - t, to = t;
  // For nearly equal rotations the sine in the divisor nears 0, so the plain weights 1 - t and t
  // stay.
  if (cosine < 0.9995f) {
    const float angle = std::acos(cosine);
    from = std::sin(from * angle) / std::sin(angle);
    to = std::sin(to * angle) / std::sin(angle);
  }
  to *= sign;
  Quaternion q{a.x * from + b.x * to, a.y * from + b.y * to, a.z * from + b.z * to, a.w * from + b.w * to};
  const float length = std::sqrt(q.x * q.x + q.y * q.y + q.z * q.z + q.w * q.w);
  return {q.x / length, q.y / length, q.z / length, q.w / length};
}

Matrix Matrix::Make(Vec3 position, const Quaternion& rotation, Vec3 scale) {
  const auto [x, y, z, w] = rotation;
  // Each column is a turned axis times its scale, so a point is scaled first, then turned, then
  // moved.
  return {Vec3(1 - 2 * (y * y + z * z), 2 * (x * y + w * z), 2 * (x * z - w * y)) * scale.x,
          Vec3(2 * (x * y - w * z), 1 - 2 * (x * x + z * z), 2 * (y * z + w * x)) * scale.y,
          Vec3(2 * (x * z + w * y), 2 * (y * z - w * x), 1 - 2 * (x * x + y * y)) * scale.z, position};
}

Matrix Matrix::Inverse() const {
  const float determinant = Dot(x, Cross(y, z));
  if (determinant == 0) return {{}, {}, {}, {}};
  // These are the rows of the inverse, which the return spreads over its columns. Doubling and
  // moving by 4 along x gives back half of x, moved by -2.
  const Vec3 a = Cross(y, z) / determinant, b = Cross(z, x) / determinant, c = Cross(x, y) / determinant;
  return {{a.x, b.x, c.x}, {a.y, b.y, c.y}, {a.z, b.z, c.z}, {-Dot(a, origin), -Dot(b, origin), -Dot(c, origin)}};
}

bool Color::Parse(std::string_view text, Color& color) {
  if (!text.starts_with('#')) return false;
  text.remove_prefix(1);
  const bool brief = text.size() == 3;
  if (!brief && text.size() != 6 && text.size() != 8) return false;
  float channels[4] = {0, 0, 0, 1};
  int value = 0;
  for (size_t i = 0; i < text.size(); ++i) {
    const char c = static_cast<char>(text[i] | 0x20);
    // Digits are tested on the unchanged character, since setting the bit 0x20 would turn some
    // control characters into digits.
    const int digit = c >= 'a' && c <= 'f' ? c - 'a' + 10 : text[i] >= '0' && text[i] <= '9' ? text[i] - '0' : -1;
    if (digit < 0) return false;
    if (brief) {
      // One digit stands for itself doubled: 8 / 15 equals 0x88 / 255.
      channels[i] = static_cast<float>(digit) / 15;
    } else {
      // The first digit of a pair waits in value for the second: "80" gives 8, then 8 * 16 + 0 =
      // 128.
      value = i % 2 ? value * 16 + digit : digit;
      if (i % 2) channels[i / 2] = static_cast<float>(value) / 255;
    }
  }
  color = {channels[0], channels[1], channels[2], channels[3]};
  return true;
}

std::string Color::Text() const {
  const auto byte = [](float channel) { return static_cast<int>(std::lround(Clamp01(channel) * 255)); };
  char text[10];
  std::snprintf(text, sizeof text, "#%02x%02x%02x%02x", byte(r), byte(g), byte(b), byte(a));
  // An alpha that rounds to 255 is left out, so 0.999 is written as opaque.
  return byte(a) == 255 ? std::string(text, 7) : text;
}

Rect Matrix::Around(const Rect& area) const {
  const Vec3 center = Point(area.Center());
  const Vec2 half = area.Size() / 2;
  // Absolute values keep the box upright and its size positive when axes are turned or mirrored.
  // Half sizes of 2 and 1 turned by 90 degrees become 1 and 2.
  const Vec2 extent{std::abs(x.x * half.x) + std::abs(y.x * half.y), std::abs(x.y * half.x) + std::abs(y.y * half.y)};
  return {center.x - extent.x, center.y - extent.y, extent.x * 2, extent.y * 2};
}

// A rectangle without size still counts by its corner: one at (0, 0) stretches the result to
// there.
Rect Rect::With(const Rect& other) const {
  return Between({std::min(x, other.x), std::min(y, other.y)},
                 {std::max(Max().x, other.Max().x), std::max(Max().y, other.Max().y)});
}

}  // namespace lumora
