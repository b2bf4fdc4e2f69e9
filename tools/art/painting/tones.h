#pragma once
#include "engine/geometry/math.h"

// A shape names one colour, and all its other tones follow from it. Shade is a warm plum, never grey.
namespace lumora::art {

inline constexpr Color Plum{0.42f, 0.25f, 0.443f}, Sunlight{1, 0.984f, 0.91f};

inline Color Lighter(const Color& color, float amount) { return Lerp(color, Sunlight, amount); }
inline Color Shaded(const Color& color, float amount) { return color * Lerp(Color(), {0.7f, 0.463f, 0.588f}, amount); }
inline Color LineOf(const Color& color) { return Lerp(Shaded(color, 1), {0.278f, 0.161f, 0.31f}, 0.3f); }
// Lighter above 0, shaded below.
inline Color Toned(const Color& color, float amount) {
  return amount > 0 ? Lighter(color, amount) : Shaded(color, -amount);
}

// 0 before `from`, 1 after `to`, and soft between them.
inline float Ramp(float from, float to, float value) {
  const float t = Clamp01((value - from) / (to - from));
  return t * t * (3 - 2 * t);
}

// From 0 to below 1, and always the same for the same numbers.
inline float Chance(int a, int b = 0, int c = 0) {
  uint32_t bits = uint32_t(a) * 0x9e3779b1u + uint32_t(b) * 0x85ebca77u + uint32_t(c) * 0xc2b2ae3du + 0x27d4eb2fu;
  bits = (bits ^ bits >> 15) * 0x2c1b3c6du;
  bits = (bits ^ bits >> 12) * 0x297a2d39u;
  return float((bits ^ bits >> 15) >> 8) / (1 << 24);
}

}  // namespace lumora::art
