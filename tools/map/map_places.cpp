/*
 * Builds the JSON templates of the map from the places of its regions. For the whole map,
 * MiddleOf() sets the regions one above the other, and the places, the region holders and the
 * ground all take their positions from it, so that the three lie exactly over each other. Within a
 * region all places are relative to its middle. SeparatedPlaces() uses the same RegionOf(), but
 * leaves each region at the origin. Roads and bridges are both lines from Road(), which needs at
 * least one place.
 */
#include "tools/map/map_places.h"

#include <cmath>

namespace lumora {
namespace {

// Three decimals keep the documents short and free of the digits that a float gains as a double:
// 0.1f would otherwise be written as 0.10000000149.
double Rounded(float value) { return std::round(value * 1000.0) / 1000.0; }
Json At(Vec2 place) { return Json::List({Rounded(place.x), Rounded(place.y), 0}); }

// A smooth way through all places.
Json Road(const char* name, const std::vector<Vec2>& through, float width, const char* material, int order) {
  constexpr int Steps = 8;
  Json points = Json::List();
  // Past the end this gives the last place again, so the last stretch has a neighbour to bend
  // towards.
  const auto at = [&](size_t i) { return through[std::min(i, through.size() - 1)]; };
  for (size_t i = 0; i + 1 < through.size(); ++i) {
    // A stretch runs from `from` to `to`; the places before and after only shape its bend. At
    // either end of the road the end itself stands in for the missing neighbour.
    const Vec2 from = at(i), to = at(i + 1), before = i > 0 ? at(i - 1) : from, after = at(i + 2);
    for (int step = 0; step < Steps; ++step) {
      const float t = static_cast<float>(step) / Steps;
      // This is a Catmull-Rom curve, which passes through its places: t = 0 gives `from`, and t =
      // 1 would give `to`. With only two places all points lie on the straight line between them,
      // and t = 0.5 is its middle.
      points.Add(At((from * 2 + (to - before) * t + (before * 2 - from * 5 + to * 4 - after) * (t * t) +
                     (from * 3 - before - to * 3 + after) * (t * t * t)) /
                    2));
    }
  }
  // Each stretch leaves out its end, with which the next one begins, so only the very last place
  // is missing. Three places give 2 * 8 + 1 = 17 points.
  points.Add(At(through.back()));
  return Json::Object({{"name", name},
                       {"components", Json::List({Json::Object({{"class", "LineRenderer"},
                                                                {"inWorld", false},
                                                                {"points", points},
                                                                {"startWidth", width},
                                                                {"endWidth", width},
                                                                {"materials", Json::List({material})},
                                                                {"sortingOrder", order}})})}});
}

Json HolderOf(const char* type, int index, Vec2 place) {
  return Json::Object({{"name", "Place " + std::to_string(index)},
                       {"position", At(place)},
                       {"components", Json::List({Json::Object({{"class", type}, {"Index", index}})})}});
}

Json RegionOf(const RegionPlaces& region, size_t number, Vec2 middle) {
  Json children = Json::List({Road("Road", region.places, 0.66f, "materials/level_map/Road", -30)});
  // Places have no numbers of their own: the order counts. With a first level of 3, three places
  // get the indexes 3, 4 and 5.
  for (size_t i = 0; i < region.places.size(); ++i)
    children.Add(HolderOf("LevelHolderView", region.firstLevel + static_cast<int>(i), region.places[i]));
  return Json::Object(
      {{"name", "Region " + std::to_string(number + 1)}, {"position", At(middle)}, {"children", children}});
}

Json Container(const char* name, const char* type, Json children) {
  return Json::Object({{"name", name},
                       {"components", Json::List({Json::Object({{"class", type}})})},
                       {"children", std::move(children)}});
}

// Half the height that the camera sees, and half an island.
constexpr int IslandsReach = 17;

// With a distance of 9 the middles lie at heights 0, 9 and 18.
Vec2 MiddleOf(size_t region, float distance) { return {0, static_cast<float>(region) * distance}; }

}  // namespace

Json WholeMapPlaces(const std::vector<RegionPlaces>& regions, float distance) {
  Json children = Json::List();
  for (size_t i = 0; i < regions.size(); ++i) children.Add(RegionOf(regions[i], i, MiddleOf(i, distance)));
  return Container("LevelsContainer", "LevelsContainer", children);
}

Json WholeMapRegions(size_t regions, float distance) {
  Json children = Json::List();
  // Holders count from 1, as the regions do in the configuration that MapDocuments() writes.
  for (size_t i = 0; i < regions; ++i)
    children.Add(HolderOf("RegionHolderView", static_cast<int>(i) + 1, MiddleOf(i, distance)));
  return Container("RegionsContainer", "RegionsContainer", children);
}

Json WholeMapGround(const std::vector<RegionPlaces>& regions, float distance, const Json& sea, const Json& name) {
  Json children = Json::List({Json::Object({{"template", sea}})});
  for (size_t i = 0; i < regions.size(); ++i) {
    const Vec2 middle = MiddleOf(i, distance);
    const Json island = Json::Object({{"class", "LazyTemplate"}, {"path", regions[i].island}, {"reach", IslandsReach}});
    children.Add(Json::Object(
        {{"name", "Island " + std::to_string(i + 1)}, {"position", At(middle)}, {"components", Json::List({island})}}));
    // The lowest region has none below it to be joined with.
    if (i == 0) continue;
    // Both ends are given around this region's middle, where the bridge is put. The earlier middle
    // lies one distance lower, so with 9 its last place {0, 1} becomes {0, -8}.
    const Vec2 from = regions[i - 1].places.back() - Vec2{0, distance}, to = regions[i].places.front();
    Json bridge = Road("Bridge", {from, to}, 0.8f, "materials/level_map/Bridge", -40);
    bridge["position"] = At(middle);
    children.Add(bridge);
  }
  return Json::Object({{"name", name}, {"children", children}});
}

Json SeparatedPlaces(const std::vector<RegionPlaces>& regions) {
  Json children = Json::List();
  for (size_t i = 0; i < regions.size(); ++i) {
    // All regions share the origin here, as only one is shown at a time.
    Json region = RegionOf(regions[i], i, {});
    region["active"] = false;
    // The island sits on the region itself, not on a child as in WholeMapGround(), so it is
    // switched on and off with the region.
    region["components"] = Json::List({Json::Object({{"class", "LazyTemplate"}, {"path", regions[i].island}})});
    children.Add(region);
  }
  return Container("LevelsContainerSeparated", "LevelsContainer", children);
}

}  // namespace lumora
