#include "framework/module_frame/bindings.h"
#include "modules/level_map/level_map.h"
#include "modules/level_map/view/open_level_popup.h"
#include "modules/separated_map/map_separated_view_manager.h"

namespace lumora {
namespace {

constexpr const char* SeparatedLevelsBundle = "map_modules_levels_separated";
constexpr const char* SeparatedRegionsBundle = "map_module_regions_separated";

template <class Creator>
void BindCreator(Container& module, const std::string& bundle) {
  const auto own = module.Child();
  LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(*own, bundle);
  own->Bind<Creator>().ToSelf().Single();
  module.Bind<Creator>().template From<Creator>(own).Single();
}

struct MapRegionProjectInstaller : MapViewInstaller {
  static constexpr NameOf<MapRegionProjectInstaller> FullName = "SeparatedMap.Installers.MapRegionProjectInstaller";
  void InstallModuleBindings(Container& module, Container&) override {
    BindCreator<MapRegionCreator>(module, SeparatedLevelsBundle);
    BindCreator<MapRegionsCreator>(module, SeparatedRegionsBundle);
    Provide<MapSeparatedViewManager, IMapViewManager>(module);
    InstallConfig<class SeparatedMapInstallScriptableObjectCommand>(module, "MapLevelsPopupsConfigInstallerSeparated",
                                                                    SeparatedLevelsBundle);
    Handle(module, &MapSeparatedViewManager::OpenRegions);
  }
};

class OpenLevelPopupSeparated final : public BaseOpenLevelPopup {
 public:
  static constexpr const char* PopupId = "OpenLevelPopupSeparated";

 private:
  void Initialized() override {
    Data().RewardId = Data().PlayableLevel->RewardId;  // what it really pays
    BaseOpenLevelPopup::Initialized();
  }
};

}  // namespace

// A list of regions, each of which leads to its levels.
ModuleLibrary SeparatedMapModule() {
  return Library<MapRegionProjectInstaller, OpenLevelPopupSeparated>("Zembla-Modules-Map-View-SeparatedMap");
}

}  // namespace lumora
