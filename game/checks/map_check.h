#pragma once

namespace lumora {

class Assets;
class Json;

// Looks for the templates that content/map.json names, in the bundle of each view of the map. Throws a JsonError for
// the first mistake, at its place. What else can be wrong there, tools/map tells.
void CheckMap(const Json& source, Assets& assets);

}  // namespace lumora
