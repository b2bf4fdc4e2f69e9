#pragma once
#include <map>
#include <set>
#include <string>

#include "base/json.h"

namespace lumora {

// Turns content/map.json into the documents that the map of regions and levels reads, whichever way it is shown.
//
//   "looks"     the template of a level's button for each status
//   "region"    the template of a region, and "ground" that of the whole map
//   "reward"    the pool of which a level's popup tells
//   "regions"   in the player's order, each with its name, its first and last level, and a place for each of them, in
//               units around the middle of its region
//
// Answers with each file by its name. Throws a JsonError for a level that has no region, two of them, or no place, and
// for what else players would miss.
std::map<std::string, Json> MapDocuments(const Json& source, const std::set<int>& levels);

}  // namespace lumora
