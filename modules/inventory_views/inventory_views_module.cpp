#include "framework/module_frame/bindings.h"
#include "modules/inventory_views/inventory_views.h"
#include "ui/hud/hud_element.h"

namespace lumora {
namespace {

constexpr const char* INVENTORY_SCREEN_IDENTIFIER = "InventoryScreen";

// --- popup

class InventoryViewManager : public IInventoryViewManager {
 public:
  void Inject(Injector& needs) {
    popups.Inject(needs);
    items.Inject(needs);
  }
  void OpenInventory() override {
    popups.Open<InventoryPopupView>({items.GetInventoryItems()}, {.OpenBehaviour = OpenBehaviour::Queue});
  }

 private:
  PopupOpener popups;
  InventoryItems items;
};

struct InventoryPopupProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;  // the list of popups comes with the inventory
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "inventory_module");
    Provide<InventoryViewManager, IInventoryViewManager>(module);
    AddToHud(module, "SettingsGroup", "HudInventory");
  }
};

// --- screen

class InventoryScreenTemplate : public TemplateScreen<InventoryScreenView> {
 public:
  InventoryScreenTemplate() : TemplateScreen(INVENTORY_SCREEN_IDENTIFIER) {}
  void Inject(Injector& needs) override {
    TemplateScreen::Inject(needs);
    items.Inject(needs);
  }

 private:
  void OnOpen() override { cachedScreen->SetItems(items.GetInventoryItems()); }
  InventoryItems items;
};

class InventoryScreenViewManager {
 public:
  void Inject(Injector& needs) {
    needs(screenManager);
    screen.Inject(needs);
    screenId = screenManager->Register(screen);
  }
  void OnOpenScreen(const OpenScreenSignal& signal) {
    if (signal.ScreenName == INVENTORY_SCREEN_IDENTIFIER) screenManager->Show(screenId);
  }

 private:
  std::shared_ptr<IScreenManager> screenManager;
  InventoryScreenTemplate screen;
  int screenId = 0;
};

struct InventoryScreenProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "inventory_screen_module");
    Provide<InventoryScreenViewManager>(module);
    Handle(module, &InventoryScreenViewManager::OnOpenScreen);
  }
};

}  // namespace

// What the player owns: as a popup, with its button on the HUD.
ModuleLibrary InventoryPopupModule() {
  return Library<InventoryPopupProjectInstaller, InventoryPopupView, InventoryCellView, InventoryButton>(
      "Zembla-Modules-InventoryPopup");
}

// And as a screen, for games with a bar that leads there.
ModuleLibrary InventoryScreenModule() {
  return Library<InventoryScreenProjectInstaller, InventoryScreenView>("Zembla-Modules-InventoryScreen");
}

}  // namespace lumora
