/*
 * Provides the small value types that the geometry code shares: vectors, rotations, affine
 * transformations, colours and rectangles. A Quaternion holds a turn, Matrix::Make joins it with a
 * position and a scale, and the matrix then carries points, directions or whole rectangles.
 * Operators return new values, and equality compares floats exactly. Sizes, lengths and the range
 * of t are left to the caller, apart from the limits noted at single functions.
 */
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <string>
#include <string_view>

namespace lumora {

inline constexpr float Pi = 3.14159265358979f;
inline constexpr float DegreesToRadians = Pi / 180;

// t is not limited, so Lerp(0, 10, 1.5) gives 15.
inline float Lerp(float a, float b, float t) { return a + (b - a) * t; }
inline float Clamp01(float value) { return std::clamp(value, 0.0f, 1.0f); }

struct Vec2 {
  float x = 0, y = 0;

  friend Vec2 operator+(Vec2 a, Vec2 b) { return {a.x + b.x, a.y + b.y}; }
  friend Vec2 operator-(Vec2 a, Vec2 b) { return {a.x - b.x, a.y - b.y}; }
  // Multiplies component by component; Dot gives the scalar product.
  friend Vec2 operator*(Vec2 a, Vec2 b) { return {a.x * b.x, a.y * b.y}; }
  friend Vec2 operator*(Vec2 a, float s) { return {a.x * s, a.y * s}; }
  friend Vec2 operator*(float s, Vec2 a) { return a * s; }
  friend Vec2 operator/(Vec2 a, float s) { return {a.x / s, a.y / s}; }
  Vec2 operator-() const { return {-x, -y}; }
  Vec2& operator+=(Vec2 b) { return *this = *this + b; }
  Vec2& operator-=(Vec2 b) { return *this = *this - b; }
  Vec2& operator*=(float s) { return *this = *this * s; }
  bool operator==(const Vec2&) const = default;
  float Length() const { return std::sqrt(x * x + y * y); }
  // A vector no longer than 0.00001 gives the zero vector instead of a division by almost nothing,
  // so the result has a length of about 1 or exactly 0.
  Vec2 Normalized() const { return Length() > 1e-5f ? *this / Length() : Vec2(); }
};
inline float Dot(Vec2 a, Vec2 b) { return a.x * b.x + a.y * b.y; }

struct Vec3 {
  float x = 0, y = 0, z = 0;

  constexpr Vec3() = default;
  constexpr Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
  // Not explicit, so a Vec2 can stand where a Vec3 is expected, with z at 0. Matrix::Around passes
  // the center of a rectangle to Point() in this way.
  constexpr Vec3(Vec2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
  Vec2 XY() const { return {x, y}; }

  friend Vec3 operator+(Vec3 a, Vec3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
  friend Vec3 operator-(Vec3 a, Vec3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
  friend Vec3 operator*(Vec3 a, Vec3 b) { return {a.x * b.x, a.y * b.y, a.z * b.z}; }
  friend Vec3 operator*(Vec3 a, float s) { return {a.x * s, a.y * s, a.z * s}; }
  friend Vec3 operator*(float s, Vec3 a) { return a * s; }
  friend Vec3 operator/(Vec3 a, float s) { return {a.x / s, a.y / s, a.z / s}; }
  Vec3 operator-() const { return {-x, -y, -z}; }
  Vec3& operator+=(Vec3 b) { return *this = *this + b; }
  Vec3& operator-=(Vec3 b) { return *this = *this - b; }
  bool operator==(const Vec3&) const = default;
  float Length() const { return std::sqrt(x * x + y * y + z * z); }
  Vec3 Normalized() const { return Length() > 1e-5f ? *this / Length() : Vec3(); }
};
inline float Dot(Vec3 a, Vec3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
// The order matters: x cross y gives z, while y cross x gives -z.
inline Vec3 Cross(Vec3 a, Vec3 b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
inline Vec2 Lerp(Vec2 a, Vec2 b, float t) { return a + (b - a) * t; }
inline Vec3 Lerp(Vec3 a, Vec3 b, float t) { return a + (b - a) * t; }

struct Vec4 {
  float x = 0, y = 0, z = 0, w = 0;
  bool operator==(const Vec4&) const = default;
};

// A rotation. Angles are in degrees and turn around z, then x, then y; positive z turns counter-clockwise on the
// screen.
struct Quaternion {
  // The default turns nothing. Code that sets the four numbers itself must keep their length at 1.
  float x = 0, y = 0, z = 0, w = 1;

  static Quaternion FromEuler(Vec3 degrees);
  // AroundZ(90) takes (1, 0, 0) to (0, 1, 0).
  static Quaternion AroundZ(float degrees) { return FromEuler({0, 0, degrees}); }
  Vec3 Euler() const;  // each from 0 to below 360
  // Negating the axis reverses the turn; this is the inverse only at length 1.
  Quaternion Inverse() const { return {-x, -y, -z, w}; }
  friend Quaternion operator*(const Quaternion& a, const Quaternion& b);
  friend Vec3 operator*(const Quaternion& q, Vec3 v);
  // Compares the numbers, not the turns: q and -q rotate alike but are unequal.
  bool operator==(const Quaternion&) const = default;
};
Quaternion Slerp(const Quaternion& a, const Quaternion& b, float t);  // the short way

struct Rect;

// An affine transformation: three columns for the axes and one for the origin.
struct Matrix {
  // The default leaves every point where it is.
  Vec3 x{1, 0, 0}, y{0, 1, 0}, z{0, 0, 1}, origin;

  static Matrix Make(Vec3 position, const Quaternion& rotation, Vec3 scale);
  Vec3 Point(Vec3 p) const { return x * p.x + y * p.y + z * p.z + origin; }
  // Leaves out the origin, so moving has no effect on a direction, but scaling still changes its
  // length.
  Vec3 Direction(Vec3 d) const { return x * d.x + y * d.y + z * d.z; }
  friend Matrix operator*(const Matrix& a, const Matrix& b) {
    // The product applies b first, then a. The axes of b are directions and must not pick up the
    // origin of a, while the origin of b is a point and must.
    return {a.Direction(b.x), a.Direction(b.y), a.Direction(b.z), a.Point(b.origin)};
  }
  Rect Around(const Rect& area) const;  // the upright box around what becomes of it
  Matrix Inverse() const;               // of a matrix flattened to nothing: zero
  bool operator==(const Matrix&) const = default;
};

struct Color {
  // Opaque white by default, which changes nothing when multiplied with another color. Channels
  // may leave the range 0 to 1 here; Text() limits them as it writes.
  float r = 1, g = 1, b = 1, a = 1;

  // "#rrggbb", "#rrggbbaa" or "#rgb"; false for anything else.
  static bool Parse(std::string_view text, Color& color);
  std::string Text() const;
  Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
  // Alpha is multiplied too, so two halves make a quarter.
  friend Color operator*(const Color& p, const Color& q) { return {p.r * q.r, p.g * q.g, p.b * q.b, p.a * q.a}; }
  bool operator==(const Color&) const = default;
};
inline Color Lerp(const Color& a, const Color& b, float t) {
  return {Lerp(a.r, b.r, t), Lerp(a.g, b.g, t), Lerp(a.b, b.b, t), Lerp(a.a, b.a, t)};
}

// An area: the corner with the least coordinates, and its size.
struct Rect {
  float x = 0, y = 0, width = 0, height = 0;

  // The corners are not put in order: a high below low gives a negative size, and such a rectangle
  // contains no point.
  static Rect Between(Vec2 low, Vec2 high) { return {low.x, low.y, high.x - low.x, high.y - low.y}; }
  Vec2 Min() const { return {x, y}; }
  Vec2 Max() const { return {x + width, y + height}; }
  Vec2 Size() const { return {width, height}; }
  Vec2 Center() const { return {x + width / 2, y + height / 2}; }
  // The low edges belong to the area and the high ones do not, so a point on the border between
  // two neighbors lies in just one of them.
  bool Contains(Vec2 p) const { return p.x >= x && p.x < x + width && p.y >= y && p.y < y + height; }
  // Rectangles that merely touch do not overlap, but one without size does when it lies strictly
  // inside the other.
  bool Overlaps(const Rect& o) const {
    return x < o.x + o.width && o.x < x + width && y < o.y + o.height && o.y < y + height;
  }
  Rect With(const Rect& other) const;  // the least that holds both
  // The margin goes on each side, so the size grows by twice as much. A negative margin shrinks
  // it, possibly below zero.
  Rect Grown(float margin) const { return {x - margin, y - margin, width + 2 * margin, height + 2 * margin}; }
  bool operator==(const Rect&) const = default;
};

}  // namespace lumora
