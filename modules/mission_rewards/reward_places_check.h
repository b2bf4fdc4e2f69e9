#pragma once

namespace lumora {

class Container;

// For the content check: what can be won needs a picture and a counter to fly to, and what missions give must be able
// to spring out of the map.
void CheckRewardPlaces(Container& module);

}  // namespace lumora
