#pragma once

namespace lumora {

class Container;

// For the content check: logs an error for each reward that names something unknown, or that would get lost.
void CheckRewards(Container& module);

}  // namespace lumora
