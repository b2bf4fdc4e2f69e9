/*
 * Holds the grids and the triangle drawing that the painter and the sky build on. Scan turns a
 * form into hits on pixels, Raster keeps what the caller makes of them, Blur softens it, and
 * Extent tells how large a grid has to be.
 */
#pragma once
#include <vector>

#include "tools/art/painting/forms.h"

namespace lumora::art {

// A value for each pixel, from the lower left.
template <class T>
struct Raster {
  int width, height;
  std::vector<T> values;

  Raster(int width, int height, T fill = {}) : width(width), height(height), values(size_t(width) * height, fill) {}
  bool Has(int x, int y) const { return x >= 0 && y >= 0 && x < width && y < height; }
  // Places are not checked here; ask Has first where one may lie outside.
  T& operator()(int x, int y) { return values[size_t(y) * width + x]; }
  const T& operator()(int x, int y) const { return values[size_t(y) * width + x]; }
};

// Spreads each value over about twice the radius.
template <class T>
void Blur(Raster<T>& raster, int radius) {
  // A window slides along each row and the result is written turned, so two passes go along x and
  // two along y, and the fourth restores the shape. What lies beyond the border counts as empty
  // while the divisor stays the same, so values fade there.
  for (int pass = 0; pass < 4; ++pass) {
    Raster<T> turned(raster.height, raster.width);
    for (int y = 0; y < raster.height; ++y) {
      T sum{};
      for (int x = -radius; x < raster.width; ++x) {
        if (x + radius < raster.width) sum += raster(x + radius, y);
        if (x > radius) sum -= raster(x - radius - 1, y);
        if (x >= 0) turned(y, x) = sum / float(2 * radius + 1);
      }
    }
    raster = std::move(turned);
  }
}

// Calls `hit(x, y, depth, corners, shares)` for each pixel whose middle lies in a triangle that faces the eye.
template <class Hit>
void Scan(const Form& form, const Matrix& toPixels, int width, int height, Hit hit) {
  std::vector<Vec3> seen;
  seen.reserve(form.corners.size());
  for (const Form::Corner& corner : form.corners) seen.push_back(toPixels.Point(corner.position) - Vec3(0.5f, 0.5f));
  for (size_t first = 0; first < form.triangles.size(); first += 3) {
    const uint32_t* corners = &form.triangles[first];
    const Vec3 a = seen[corners[0]], b = seen[corners[1]], c = seen[corners[2]];
    const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    // Twice the signed area. Faces that are turned away or seen edge-on stop here, which also
    // keeps the shares below from dividing by zero.
    if (area < 1e-6f) continue;
    const int left = std::max(0, int(std::min({a.x, b.x, c.x}) + 0.999f));
    const int right = std::min(width - 1, int(std::max({a.x, b.x, c.x})));
    const int top = std::min(height - 1, int(std::max({a.y, b.y, c.y})));
    for (int y = std::max(0, int(std::min({a.y, b.y, c.y}) + 0.999f)); y <= top; ++y)
      for (int x = left; x <= right; ++x) {
        const float toB = ((x - a.x) * (c.y - a.y) - (y - a.y) * (c.x - a.x)) / area;
        const float toC = ((b.x - a.x) * (y - a.y) - (b.y - a.y) * (x - a.x)) / area, toA = 1 - toB - toC;
        // The slack closes gaps along shared edges, but a pixel there may be hit twice, so callers
        // have to settle it by depth.
        if (std::min({toA, toB, toC}) > -1e-4f)
          hit(x, y, a.z * toA + b.z * toB + c.z * toC, corners, Vec3(toA, toB, toC));
      }
  }
}

// The box around all forms that were added, as an eye sees them.
struct Extent {
  // Turned inside out until something is added, so least above most means empty.
  Vec2 least{1e9f, 1e9f}, most{-1e9f, -1e9f};

  void Add(Vec3 point) {
    least = {std::min(least.x, point.x), std::min(least.y, point.y)};
    most = {std::max(most.x, point.x), std::max(most.y, point.y)};
  }
  void Add(const Form& form, const Matrix& toPixels) {
    for (const Form::Corner& corner : form.corners) Add(toPixels.Point(corner.position));
  }
};

}  // namespace lumora::art
