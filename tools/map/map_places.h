#pragma once
#include <vector>

#include "base/json.h"
#include "engine/geometry/math.h"

// The templates that hold a view's levels and regions: where each stands, and the road between them.
namespace lumora {

struct RegionPlaces {
  int firstLevel = 1;
  std::vector<Vec2> places;
  Json island;
};

// For a map with all of them, one above the other.
Json WholeMapPlaces(const std::vector<RegionPlaces>& regions, float distance);
Json WholeMapRegions(size_t regions, float distance);
Json WholeMapGround(const std::vector<RegionPlaces>& regions, float distance, const Json& sea, const Json& name);
// For one that shows a single region: each is switched off until one of its levels is needed.
Json SeparatedPlaces(const std::vector<RegionPlaces>& regions);

}  // namespace lumora
