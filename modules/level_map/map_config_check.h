#pragma once

namespace lumora {

class Container;

// For the content check: whoever reaches a level must find it on the map, also on a published one.
void CheckMapOfLevels(Container& module);

}  // namespace lumora
