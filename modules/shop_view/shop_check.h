#pragma once

namespace lumora {

class Container;

// Refuses what the shop could not show or should not sell. Throws a text that names the place in the configuration.
void CheckShop(Container& module);

}  // namespace lumora
