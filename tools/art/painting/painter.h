#pragma once
#include <memory>
#include <optional>

#include "engine/draw/texture.h"
#include "tools/art/painting/solid.h"

namespace lumora::art {

inline constexpr float MapPixelsPerUnit = 192;
inline constexpr float CellEdge = 0.70710678f;  // in units of the world, where a cell is 1 wide and 0.5 high

// From where solids are seen, and how finely.
struct View {
  Vec3 toEye{-0.61237244f, -0.61237244f, 0.5f};  // as on the map
  Vec3 sun{-0.3f, 0, 1};
  float pixelsPerCell = MapPixelsPerUnit * CellEdge;
  float line = 1.5f;                                                  // the width of outlines, in pixels
  int samples = 2;                                                    // for each pixel, in both directions
  enum class Shadow { None, AtItsFoot, Cast } shadow = Shadow::Cast;  // on the ground
  bool joinsLikeColors = false;  // no line where two solids of one colour grow out of each other
  // Only what stands on this part of the ground shows, so that floors meet their like without a seam.
  std::optional<Rect> crop;
  std::optional<Vec2> sides;    // in cells to the right of the origin: the picture ends there, and its like goes on
  std::optional<float> bottom;  // in cells above the origin: the picture ends there

  Matrix ToPixels() const;  // the origin stays at 0, 0; z grows toward the eye, in cells
};

struct Painting {
  std::shared_ptr<Texture> texture;  // no larger than what shows
  Vec2 origin;                       // in pixels from its lower left corner
};

// Draws solids with light, shade, outlines and the shine of what glows. Which is written first does not matter.
Painting Paint(const Solids& solids, const View& view);

}  // namespace lumora::art
