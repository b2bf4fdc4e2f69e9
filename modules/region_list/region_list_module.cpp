#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/module_frame/bindings.h"
#include "modules/level_map/level_map.h"
#include "modules/level_map/view/open_level_popup.h"
#include "modules/region_list/map_regions_view_manager.h"
#include "modules/region_list/winding_layout.h"

namespace lumora {
namespace {

constexpr const char* RegionListBundle = "regionswithlevels_module";

struct AddRegionWithLevelsBuiltInObjectsToPoolCommand : AddBuiltInObjectsToPoolCommand {
  std::string Description() const override { return "Adding RegionWithLevelsBuiltInObjects objects to pool"; }
  std::vector<ObjectInBundle> Objects() const override {
    return {{"RegionsWithLevelContainer", RegionListBundle},
            {"DefaultRegionWithLevels", RegionListBundle},
            {"Level_Active", RegionListBundle},
            {"Level_JustUnlocked", RegionListBundle},
            {"Level_Locked", RegionListBundle},
            {"Level_Passed", RegionListBundle}};
  }
};

struct MapRegionsProjectInstaller : MapViewInstaller {
  static constexpr NameOf<MapRegionsProjectInstaller> FullName =
      "RegionsWithLevels.Installers.MapRegionsProjectInstaller";
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, RegionListBundle);
    Provide<MapRegionsViewManager, IMapViewManager>(module);
    AddCommand<AddRegionWithLevelsBuiltInObjectsToPoolCommand>(module);
    InstallConfig<class RegionsWithLevelsInstallScriptableObjectCommand>(
        module, "RegionsWithLevelsPopupsConfigInstaller", RegionListBundle);
  }
};

class RegionsWithLevelsOpenLevelPopup final : public BaseOpenLevelPopup {
 public:
  static constexpr const char* PopupId = "RegionsWithLevelsOpenLevelPopup";
};

}  // namespace

// A scrolling list of regions, each with its levels.
ModuleLibrary RegionListModule() {
  return Library<MapRegionsProjectInstaller, RegionsWithLevelsOpenLevelPopup, WindingLayout>(
      "Zembla-Modules-RegionsWithLevels");
}

}  // namespace lumora
