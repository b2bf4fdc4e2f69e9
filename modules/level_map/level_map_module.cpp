#include "engine/assets/assets.h"
#include "engine/objects/world.h"
#include "framework/config/repository_node_paths.h"
#include "framework/module_frame/bindings.h"
#include "modules/level_map/level_map.h"
#include "modules/level_map/map_config_check.h"
#include "modules/level_map/map_configuration.h"
#include "modules/level_map/map_progress.h"
#include "modules/level_map/view/holders.h"
#include "modules/level_map/view/map_parts.h"

namespace lumora {
namespace {

// Entities of the configuration, or those that the game brings along when it has none.
template <class T, class TAsset>
void BindQVRepository(Container& module, Container& project, const std::string& builtIn) {
  module.Bind<IRepository<T>>()
      .By([builtIn](const Request& request) {
        const auto paths = request.from.Get<IAssetsManagerSync>()->Load<QVRepositoryConfigScriptableObject>(
            "RegionWithLevelsQVRepositoryConfig");
        return FromConfigOrAsset<T, TAsset>(paths->template GetNodePath<T>(), builtIn)(request);
      })
      .Single();
  project.Bind<IRepository<T>>().template From<IRepository<T>>(module).Single();
  CheckConfig(module, [](Container& module) { module.Get<IRepository<T>>()->GetAll(); });
}

// Which class fulfils a contract for the map and its views. No assets manager loads it: it may choose that one, too.
void BindRebindings(Container& module) {
  module.Bind<RebindConfigScriptableObject>()
      .By([](const Request& request) {
        return request.from.Get<World>()->Use<Assets>().Load<RebindConfigScriptableObject>(
            "RegionsWithLevelsRebindConfigScriptableObject");
      })
      .Single();
}

void MapSignalsInstaller(Container& module) { Handle(module, &MapProgress::OnLevelCompleted); }

struct MapProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    project.Bind<Container>(MapModuleSubcontainer).Instance(module.Unowned());
    module.Bind<MapLevelsManager>().ToSelf();
    module.Bind<MapRegionsManager>().ToSelf();
    module.Bind<MapProgress>().ToSelf();
    BindRebindings(module);
    BindQVRepository<MapRegionConfigEntity, RegionConfigScriptableObject>(module, project,
                                                                          "RegionConfigScriptableObject");
    BindQVRepository<MapLevelConfigEntity, MapLevelConfigScriptableObject>(module, project,
                                                                           "MapLevelConfigScriptableObject");
    BindQVRepository<MapConfigEntity, MapConfigScriptableObjectDataForRepository>(module, project,
                                                                                  "MapConfigRepositoryData");
    CheckConfig(module, CheckMapOfLevels);
    MapSignalsInstaller(module);
  }
};

}  // namespace

ModuleLibrary LevelMapModule() {
  return Library<MapProjectInstaller, MapLevelsPlayerProfileEntity, RegionPlayerProfile,
                 QVRepositoryConfigScriptableObject, RegionConfigScriptableObject, MapLevelConfigScriptableObject,
                 MapConfigScriptableObjectDataForRepository, LevelView, RegionView, LevelHolderView, RegionHolderView,
                 LevelsContainer, RegionsContainer, LazyTemplate, IslandsInView, MapRequestButton>(
      "Zembla-Modules-Map");
}

}  // namespace lumora
