#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/module_frame/bindings.h"
#include "modules/level_map/level_map.h"
#include "modules/level_map/view/open_level_popup.h"
#include "modules/whole_map/map_view_manager.h"

namespace lumora {
namespace {

constexpr const char* GroundBundle = "map_module";
constexpr const char* LevelsBundle = "map_module_levels";
constexpr const char* RegionsBundle = "map_module_regions";

struct AddMapWithRegionsAndLevelsBuiltInObjectsToPoolCommand : AddBuiltInObjectsToPoolCommand {
  std::string Description() const override { return "Adding MapWithRegions objects to pool"; }
  std::vector<ObjectInBundle> Objects() const override {
    return {{"MapGround", GroundBundle},         {"LevelsContainer", LevelsBundle},
            {"Level_Active", LevelsBundle},      {"Level_JustUnlocked", LevelsBundle},
            {"Level_Locked", LevelsBundle},      {"Level_Passed", LevelsBundle},
            {"RegionsContainer", RegionsBundle}, {"DefaultRegionWithLevels", RegionsBundle}};
  }
};

// With a container of its own, so that popups about levels come from the bundle of the levels.
template <class Manager>
void ProvideFrom(Container& module, const std::string& bundle) {
  const auto own = module.Child();
  LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(*own, bundle);
  own->Bind<Manager>().ToSelf().Single();
  module.Bind<Manager>().template From<Manager>(own).Single();
}

struct MapViewProjectInstaller : MapViewInstaller {
  static constexpr NameOf<MapViewProjectInstaller> FullName =
      "MapWithRegionsAndLevels.Installers.MapViewProjectInstaller";
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, GroundBundle);
    ProvideFrom<MapLevelsViewManager>(module, LevelsBundle);
    ProvideFrom<WholeMapRegionsViewManager>(module, RegionsBundle);
    Provide<MapViewManager, IMapViewManager>(module);
    AddCommand<AddMapWithRegionsAndLevelsBuiltInObjectsToPoolCommand>(module);
    InstallConfig<class MapWithRegionsAndLevelsInstallScriptableObjectCommand>(module, "MapLevelsPopupsConfigInstaller",
                                                                               LevelsBundle);
  }
};

// As players read it.
std::string NameOfStatus(ILocalizationManager& localization, LevelStatus status) {
  if (status == LevelStatus::JustUnlocked) return localization.GetTranslation("Just unlocked");
  return status == LevelStatus::Passed ? localization.GetTranslation("Passed") : localization.GetTranslation("Active");
}

// Tells how the level stands, beside its number.
class OpenLevelPopupView final : public BaseOpenLevelPopup {
 public:
  static constexpr const char* PopupId = "OpenLevelPopup";
  Ref<Text> statusLabel;

  void Describe(Fields& fields) override {
    BaseOpenLevelPopup::Describe(fields);
    fields("statusLabel", statusLabel);
  }
  void Inject(Injector& needs) override {
    BaseOpenLevelPopup::Inject(needs);
    needs(localization);
  }

 private:
  void Initialized() override {
    BaseOpenLevelPopup::Initialized();
    statusLabel->text = NameOfStatus(*localization, Data().Status);
  }

  std::shared_ptr<ILocalizationManager> localization;
};

}  // namespace

// All regions and levels on one large map.
ModuleLibrary WholeMapModule() {
  return Library<MapViewProjectInstaller, OpenLevelPopupView>("Zembla-Modules-MapWithRegionsAndLevels");
}

}  // namespace lumora
