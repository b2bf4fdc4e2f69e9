/*
 * Puts the customization module together: its assets and configs, its services, its button on the
 * HUD and the types it hands to the module library. At run time one path is wired here, from the
 * manager's signal about new items to the mark on the button.
 */
#include "framework/module_frame/bindings.h"
#include "modules/customization/customization_button.h"
#include "modules/customization/customization_flow.h"
#include "modules/customization/list_views.h"
#include "modules/customization/name_popup.h"
#include "modules/customization/random_names.h"
#include "ui/hud/hud_element.h"

namespace lumora {
namespace {

struct PlayerCustomizationProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    // The name lets code that holds just the project container reach this module's own services,
    // as the tests do.
    project.Bind<Container>("PlayerCustomizationContainer").Instance(module.Unowned());
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "player_customization_module");
    // The word class inside the argument declares the command type on the spot, so no header has
    // to declare it before.
    InstallConfig<class PlayerCustomizationScriptableObjectCommand>(
        module, CustomizationConfigInstaller::CUSTOMIZATION_CONFIG_NAME);
    InstallConfig<class PlayerNamesScriptableObjectCommand>(module, "PlayerNamesConfig");
    InstallConfig<class CustomizationInstallScriptableObjectCommand>(module, "CustomizationPopupsConfig");

    Provide<PlayerCustomizationManager, IPlayerCustomizationManager>(module);
    Provide<CustomizationFlowManager, ICustomizationFlowManager>(module);
    Provide<RandomNameSelector, IRandomNameSelector>(module);
    module.Bind<PlayerCustomizationButtonManager>().ToSelf().Single();
    AddToHud(module, "Avatar", "CustomizationButton");

    // The lambda captures nothing and takes the button manager from the container it is handed, at
    // the moment the signal arrives. The signal carries the state as a whole, so there is nothing
    // to add up here.
    Handle<OnPlayerCustomizationItemNewStateChanged>(module, [](Container& module, const auto& signal) {
      module.Get<PlayerCustomizationButtonManager>()->SetAnyItemNewState(signal.AnyItemNew);
    });
  }
};

}  // namespace

// The player's own figure: its wardrobe, the screen on which it is dressed, and how it shows on the map.
ModuleLibrary PlayerCustomizationModule() {
  // Content names some of these types by class, as the test assets do with SkinnedMeshBones and
  // CustomizationConfigInstaller.
  return Library<PlayerCustomizationProjectInstaller, OnPlayerCustomizationItemNewStateChanged,
                 PlayerCustomizationPlayerProfile, GrantedItemsPlayerProfile,
                 // its catalogue
                 CustomizationConfigInstaller, PlayerNamesConfigInstaller, BonesSet, SkinnedMeshBones,
                 // figures
                 ActivePlayerCustomizationInstance, PreviewPlayerCustomizationInstance, HeldThing,
                 // the screen
                 CustomizationPopup, CustomizationWindowManager, CustomizationsList, Views::CustomizationCategory,
                 CategoryItem, CustomizationNameChangePopup, PlayerCustomizationButtonView>(
      "Zembla-Modules-PlayerCustomization");
}

}  // namespace lumora
