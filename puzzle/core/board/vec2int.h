#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <functional>
#include <string>

namespace lumora::puzzle {

// A position on the board, or a step between two: x counts columns from the left, y rows from the bottom.
struct Vec2Int {
  int32_t X = 0;
  int32_t Y = 0;

  static const Vec2Int Zero, One, Up, Down, Left, Right;

  constexpr void Set(int32_t x, int32_t y) { X = x, Y = y; }
  constexpr void Scale(Vec2Int by) { X *= by.X, Y *= by.Y; }
  constexpr void Clamp(Vec2Int min, Vec2Int max) {
    X = std::min(max.X, std::max(min.X, X));
    Y = std::min(max.Y, std::max(min.Y, Y));
  }

  constexpr int32_t GetSqrMagnitude() const { return X * X + Y * Y; }
  float GetMagnitude() const { return std::sqrt(float(GetSqrMagnitude())); }
  static constexpr float SqrDistance(Vec2Int a, Vec2Int b) { return float((a - b).GetSqrMagnitude()); }
  static float Distance(Vec2Int a, Vec2Int b) { return float(std::sqrt(double((a - b).GetSqrMagnitude()))); }

  static constexpr Vec2Int Min(Vec2Int a, Vec2Int b) { return {std::min(a.X, b.X), std::min(a.Y, b.Y)}; }
  static constexpr Vec2Int Max(Vec2Int a, Vec2Int b) { return {std::max(a.X, b.X), std::max(a.Y, b.Y)}; }
  static constexpr Vec2Int Scale(Vec2Int a, Vec2Int b) { return a * b; }

  int32_t& operator[](int index);

  constexpr int32_t GetHashCode() const { return int32_t(uint32_t(X) << 16 | (uint32_t(Y) & 0xFFFF)); }
  std::string ToString() const;

  friend constexpr bool operator==(Vec2Int, Vec2Int) = default;
  friend constexpr Vec2Int operator+(Vec2Int a, Vec2Int b) { return {a.X + b.X, a.Y + b.Y}; }
  friend constexpr Vec2Int operator-(Vec2Int a, Vec2Int b) { return {a.X - b.X, a.Y - b.Y}; }
  friend constexpr Vec2Int operator*(Vec2Int a, Vec2Int b) { return {a.X * b.X, a.Y * b.Y}; }
  friend constexpr Vec2Int operator*(Vec2Int a, int32_t by) { return {a.X * by, a.Y * by}; }
};

inline constexpr Vec2Int Vec2Int::Zero{0, 0};
inline constexpr Vec2Int Vec2Int::One{1, 1};
inline constexpr Vec2Int Vec2Int::Up{0, 1};
inline constexpr Vec2Int Vec2Int::Down{0, -1};
inline constexpr Vec2Int Vec2Int::Left{-1, 0};
inline constexpr Vec2Int Vec2Int::Right{1, 0};

}  // namespace lumora::puzzle

template <>
struct std::hash<lumora::puzzle::Vec2Int> {
  size_t operator()(lumora::puzzle::Vec2Int position) const { return size_t(position.GetHashCode()); }
};
