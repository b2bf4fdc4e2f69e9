/*
 * Tells how much light is kept from a point, by drawing the casting solids once from each of 18
 * directions around the sun. Each ray keeps the depth nearest the light, and a point behind that
 * is hidden. ShadowAt weighs the rays by where the skin looks; SunlessAt asks the first eight
 * alone.
 */
#include "tools/art/painting/sky.h"

#include "tools/art/painting/tones.h"

namespace lumora::art {

Sky::Sky(const Solids& solids, Vec3 sun, float pixelsPerCell) : pixelsPerCell(pixelsPerCell) {
  constexpr int Count = 18;
  std::vector<const Form*> casting;  // neither lights nor the ground itself
  for (const Solid& solid : solids)
    if (!solid.glows && solid.form.Middle().z > 0) casting.push_back(&solid.form);
  for (int i = 0; i < Count; ++i) {
    // Directions begin near the sun and move outward, which SunlessAt relies on: the first eight
    // stay within about 11 degrees, the last is about 41 away.
    const float share = (i + 0.5f) / Count, aside = 0.03f + 0.9f * share * share, angle = i * 2.39996f;
    const Vec3 toward = Pointing(sun).Direction({aside * std::cos(angle), aside * std::sin(angle), 1}).Normalized();
    Matrix toPixels = Scaled({pixelsPerCell, pixelsPerCell, 1}) * Pointing(toward).Inverse();
    Extent extent;
    extent.Add(Vec3());
    for (const Form* form : casting) extent.Add(*form, toPixels);
    toPixels.origin -= extent.least - Vec2{2, 2};
    Raster<float> nearest(int(extent.most.x - extent.least.x) + 5, int(extent.most.y - extent.least.y) + 5, -1e9f);
    for (const Form* form : casting)
      Scan(*form, toPixels, nearest.width, nearest.height,
           [&](int x, int y, float depth, auto, auto) { nearest(x, y) = std::max(nearest(x, y), depth); });
    rays.push_back({toward, toPixels, std::move(nearest)});
  }
}

float Sky::Ray::HiddenAt(Vec3 point) const {
  const Vec3 at = toPixels.Point(point) - Vec3(0.5f, 0.5f);
  const int x = int(at.x), y = int(at.y);
  if (at.x < 0 || at.y < 0 || !nearest.Has(x + 1, y + 1)) return 0;
  // A point is hidden in full from 0.025 cells behind; mixing four pixels softens the edge.
  const auto hides = [&](int right, int up) { return Clamp01((nearest(x + right, y + up) - at.z) * 40); };
  return Lerp(Lerp(hides(0, 0), hides(1, 0), at.x - x), Lerp(hides(0, 1), hides(1, 1), at.x - x), at.y - y);
}

float Sky::ShadowAt(Vec3 point, Vec3 normal) const {
  point += normal * (1.6f / pixelsPerCell);  // or a skin would shade itself
  // If 18 rays of full weight are blocked, this gives 18 / 21, about 0.86. A skin turned away from
  // the rays gives 0 / 3 and not 0 / 0.
  float all = 3, hidden = 0;                 // some light comes from everywhere
  for (const Ray& ray : rays)
    if (const float weight = Ramp(0, 0.5f, Dot(ray.toward, normal)); weight > 0) {
      all += weight;
      hidden += weight * ray.HiddenAt(point);
    }
  return hidden / all;
}

float Sky::SunlessAt(Vec3 point) const {
  constexpr int Near = 8;
  float hidden = 0;
  for (const Ray& ray : std::span(rays).first(Near)) hidden += ray.HiddenAt(point);
  return hidden / Near;
}

}  // namespace lumora::art
