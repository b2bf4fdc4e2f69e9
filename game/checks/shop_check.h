#pragma once
#include "base/json.h"

namespace lumora {

struct ShopTemplates;

// Refuses what the shop could not show or should not sell: shop_module_config as people write it. Throws a JsonError
// for the first mistake, at its place.
void CheckShop(const Json& config, const ShopTemplates& templates);

// A node of the configuration with the changes that content/live makes to it.
Json WithChanges(Json config, const Json& changes);

}  // namespace lumora
