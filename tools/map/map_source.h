#pragma once
#include <map>
#include <set>
#include <string>

#include "base/json.h"

namespace lumora {

// Turns content/map.json into the documents that the map of regions and levels reads, whichever way it is shown: its
// configuration, and for the views with a ground the places of levels with the road between them.
//
//   "looks"     the template of a level's button for each status
//   "region"    the template of a region, and "ground" that of the whole map, which this writes
//   "sea"       the template around all islands, and "distance" how far their middles stand apart
//   "reward"    the pool of which a level's popup tells
//   "regions"   in the player's order, each with its name, its first and last level, the template of its island, and a
//               place for each level, in units around the island's middle
//
// Answers with each file by its name. Throws a JsonError for a level that has no region, two of them, or no place, and
// for what else players would miss.
std::map<std::string, Json> MapDocuments(const Json& source, const std::set<int>& levels);

}  // namespace lumora
