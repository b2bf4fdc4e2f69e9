/*
 * Checks that the map's views find what they show: each look of a level, and the region, must be a
 * template in all the bundles listed for it, with the right view on its top object.
 */
#include "game/checks/map_check.h"

#include "base/json_source.h"
#include "engine/assets/assets.h"
#include "modules/level_map/view/level_view.h"
#include "modules/level_map/view/region_view.h"

namespace lumora {
namespace {

template <class View>
void CheckLook(const Json& name, Assets& assets, std::initializer_list<const char*> bundles) {
  // One hit is not enough: a name found in two of three bundles still fails for the third. A
  // missing bundle, template or view gives the same message.
  for (const char* const bundleName : bundles) {
    const auto bundle = assets.FindBundle(bundleName);
    const auto found = bundle ? bundle->Load<Template>(name.Text()) : nullptr;
    if (!found || !found->Top().Get<View>())
      name.Fail(std::string("the bundle ") + bundleName + " has no template " + Quoted(name.Text()) + " with a " +
                std::string(ClassInfo::Of<View>().shortName));
  }
}

}  // namespace

void CheckMap(const Json& source, Assets& assets) {
  for (const auto& [status, look] : source.At("looks").Members())
    CheckLook<LevelView>(look, assets,
                         {"map_module_levels", "map_modules_levels_separated", "regionswithlevels_module"});
  CheckLook<RegionView>(source.At("region"), assets,
                        {"map_module_regions", "map_module_regions_separated", "regionswithlevels_module"});
}

}  // namespace lumora
