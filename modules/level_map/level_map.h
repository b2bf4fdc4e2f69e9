#pragma once
#include "framework/module_frame/module.h"

// The map of regions and levels, for profiles without the story's. This module knows how far the player is, in every
// profile; what shows it is another one, of which a profile has at most one:
//
//   struct MapViewProjectInstaller : MapViewInstaller {
//     void InstallModuleBindings(Container& module, Container& project) override {
//       LoadFrom(module, "map_module");
//       Provide<MapViewManager, IMapViewManager>(module);
//     }
//   };
//
// view/ has what all such views share: the buttons of levels, the regions, and the popups about a level.
namespace lumora {

inline constexpr const char* MapModuleSubcontainer = "MapModuleSubcontainer";

// Its module's container stands in that of the map, and finds its managers and configuration there.
struct MapViewInstaller : BaseProjectInstaller {
  static constexpr int Order = 1000;
  void InstallBindings(Container& project) final {
    InstallModuleBindings(*project.Get<Container>(MapModuleSubcontainer)->Child(), project);
  }
};

}  // namespace lumora
