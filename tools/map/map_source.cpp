/*
 * Checks the map's source against the levels that exist and turns it into documents in one pass.
 * Each region yields an entry of the region configuration, one entry per level, and a
 * RegionPlaces, from which map_places.cpp then builds the views. The regions must cover the levels
 * in rising order without gaps or overlaps, and `last` carries the end of the previous region from
 * one round to the next. Mistakes are raised with Fail() on the JSON value at fault, so that the
 * error can tell its line.
 */
#include "tools/map/map_source.h"

#include "tools/map/map_places.h"

namespace lumora {
namespace {

// With the numbers by which the game saves them.
constexpr std::pair<const char*, int> Statuses[] = {{"Active", 1}, {"Passed", 2}, {"JustUnlocked", 3}, {"Locked", 4}};

Json TemplatesOfLevels(const Json& looks) {
  Json templates = Json::List();
  // All four statuses are required. The failure is laid on "looks" as a whole, since a missing
  // entry has no place of its own.
  for (const auto& [name, status] : Statuses) {
    const Json* const path = looks.Find(name);
    if (!path) looks.Fail(std::string("there is no look for levels that are ") + name);
    templates.Add(Json::Object({{"LevelStatus", status}, {"TemplatePath", *path}}));
  }
  return templates;
}

Json IdOf(int level) { return Json::Object({{"Index", level}, {"Context", "main"}}); }

// A level's range or place.
const std::vector<Json>& PairOf(const Json& numbers) {
  if (numbers.Items().size() != 2) numbers.Fail("expected two numbers");
  return numbers.Items();
}

Json AssetOf(const char* type, Json entities) {
  return Json::Object({{"class", type}, {"Config", std::move(entities)}});
}

}  // namespace

std::map<std::string, Json> MapDocuments(const Json& source, const std::set<int>& levels) {
  const Json templates = TemplatesOfLevels(source.At("looks"));
  Json regions = Json::List(), places = Json::List();
  std::vector<RegionPlaces> ground;
  // The last level of the regions so far. At 0, before the first region, it also refuses a range
  // that starts below 1.
  int last = 0;
  for (const Json& region : source.At("regions").Items()) {
    const Json& range = region.At("levels");
    const int from = PairOf(range)[0].Int(), to = PairOf(range)[1].Int();
    if (to < from) range.Fail("the last level comes before the first one");
    const auto& ownPlaces = region.At("places").Items();
    Json ids = Json::List();
    // Each level in the range must exist, so a range cannot span a missing number.
    for (int level = from; level <= to; ++level) {
      const std::string name = "level " + std::to_string(level);
      if (!levels.contains(level)) range.Fail("there is no " + name);
      // After a region [1, 2], a range [2, 5] fails here at level 2.
      if (level <= last) range.Fail(name + " stands in an earlier region, or these are out of order");
      // A level's place is the one at its distance from the first level. Checking this here, not
      // by the counts afterwards, lets the message name the level that lacks one.
      if (level - from >= static_cast<int>(ownPlaces.size())) region.At("places").Fail(name + " has no place");
      ids.Add(IdOf(level));
      places.Add(Json::Object({{"Index", level},
                               {"BaseLevelConfigEntity", Json::Object({{"levelId", IdOf(level)}})},
                               {"TemplatesConfig", templates},
                               {"RewardId", source.At("reward")}}));
    }
    // This finds the first existing level after the earlier regions. If it comes before this
    // range, it was skipped: with `last` at 2 and a range from 4, level 3 is found. Without a gap
    // it is the range's own first level.
    const auto missed = levels.upper_bound(last);
    if (missed != levels.end() && *missed < from)
      range.Fail("level " + std::to_string(*missed) + " stands in no region");
    // The loop has already refused too few places, so only too many can be left.
    if (ownPlaces.size() != ids.Items().size()) region.At("places").Fail("there are more places than levels");
    last = to;
    ground.push_back({from, {}, region.At("island")});
    for (const Json& place : ownPlaces)
      ground.back().places.push_back({PairOf(place)[0].Float(), PairOf(place)[1].Float()});
    regions.Add(Json::Object({{"Name", region.At("name")},
                              {"Index", static_cast<int>(regions.Items().size()) + 1},
                              {"TemplatePath", source.At("region")},
                              {"LevelIds", ids}}));
  }
  // The same search after the final region finds levels that follow it. With no regions at all, it
  // finds the first level.
  if (const auto missed = levels.upper_bound(last); missed != levels.end())
    source.At("regions").Fail("level " + std::to_string(*missed) + " stands in no region");
  const Json map = Json::Object({{"TemplatePath", source.At("ground")}});
  const float distance = source.At("distance").Float();
  // All views are written at once. The name under "ground" serves as the template path in the
  // configuration, as the file's name and as the template's own, so these three agree.
  return {{"resources/RegionConfigScriptableObject.json", AssetOf("RegionConfigScriptableObject", regions)},
          {"resources/MapLevelConfigScriptableObject.json", AssetOf("MapLevelConfigScriptableObject", places)},
          {"resources/MapConfigRepositoryData.json",
           AssetOf("MapConfigScriptableObjectDataForRepository", Json::List({map}))},
          {"bundles/map_module/" + source.At("ground").Text() + ".json",
           WholeMapGround(ground, distance, source.At("sea"), source.At("ground"))},
          {"bundles/map_module_levels/LevelsContainer.json", WholeMapPlaces(ground, distance)},
          {"bundles/map_module_regions/RegionsContainer.json", WholeMapRegions(ground.size(), distance)},
          {"bundles/map_modules_levels_separated/LevelsContainerSeparated.json", SeparatedPlaces(ground)}};
}

}  // namespace lumora
