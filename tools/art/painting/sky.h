#pragma once
#include "tools/art/painting/raster.h"
#include "tools/art/painting/solid.h"

namespace lumora::art {

// The soft light of a sky with a sun in it, and what stands in its way.
class Sky {
 public:
  Sky(const Solids& solids, Vec3 sun, float pixelsPerCell);

  // From 0 in the open to 1 where no light comes.
  float ShadowAt(Vec3 point, Vec3 normal) const;
  float SunlessAt(Vec3 point) const;  // the same for the light from near the sun alone

 private:
  struct Ray {
    Vec3 toward;
    Matrix toPixels;
    Raster<float> nearest;

    float HiddenAt(Vec3 point) const;
  };
  std::vector<Ray> rays;
  const float pixelsPerCell;
};

}  // namespace lumora::art
