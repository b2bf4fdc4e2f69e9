#include "framework/commands/add_built_in_objects_to_pool_command.h"
#include "framework/config/checked_repository.h"
#include "framework/contracts/inventory.h"
#include "framework/contracts/levels.h"
#include "framework/contracts/views.h"
#include "framework/module_frame/bindings.h"
#include "ui/panels/top_panel_view.h"

namespace lumora {
namespace {

constexpr const char* TopPanelTemplate = "TopPanelView";

struct AddTopPanelBuiltIntObjectsToPoolCommand : AddBuiltInObjectsToPoolCommand {
  std::string Description() const override { return "Adding TopPanel objects to pool"; }
  std::vector<ObjectInBundle> Objects() const override { return {{TopPanelTemplate, "top_panel_view"}}; }
};

// The catalogue's names of what the panel counts.
struct TopPanelConfigEntity {
  std::string Gold = "gold", Gem = "gem";
  void Describe(Fields& fields) {
    fields("gold", Gold);
    fields("gem", Gem);
  }
};

class TopPanelManager {
 public:
  void Inject(Injector& needs) {
    needs(inventoryManager);
    needs(inventoryItemsInfoManager);
    needs(config);
  }
  int GetGold() const { return AmountOf(&TopPanelConfigEntity::Gold); }
  int GetGem() const { return AmountOf(&TopPanelConfigEntity::Gem); }

 private:
  int AmountOf(std::string TopPanelConfigEntity::*name) const {
    const auto configured = config->GetFromRoot();
    const auto item =
        inventoryItemsInfoManager->GetItemByName(configured ? (*configured).*name : TopPanelConfigEntity().*name);
    return item ? inventoryManager->AmountOf(item->Id) : 0;
  }

  std::shared_ptr<IInventoryManager> inventoryManager;
  std::shared_ptr<IInventoryItemsInfoManager> inventoryItemsInfoManager;
  std::shared_ptr<IRepository<TopPanelConfigEntity>> config;
};

class TopPanelViewManager : public ITopPanelViewManager {
 public:
  void Inject(Injector& needs) {
    needs(container);
    needs(topPanelManager);
  }

  void CreateView() {
    if (view) return;
    view = InstantiateCached(*container, TopPanelTemplate).InChildren<TopPanelView>(Include::Inactive);
    SetActive(isWanted);
  }
  void Refresh() {
    if (view) view->SetItemsAmount(topPanelManager->GetGold(), topPanelManager->GetGem());
  }
  void SetActive(bool active) override {
    isWanted = active;
    if (view) view->Owner().SetActive(active);
  }
  void ShowInventoryButton() {
    SetActive(true);
    if (view) view->ShowSettingsPopupIcon();
  }
  void HideInventoryButton() {
    SetActive(false);
    if (view) view->ShowMovableSettingsButton();
  }

 private:
  std::shared_ptr<Container> container;
  std::shared_ptr<TopPanelManager> topPanelManager;
  Ref<TopPanelView> view;
  bool isWanted = false;  // a player who comes back is on the map before the view is there
};

struct TopPanelProjectInstaller : BaseProjectInstaller {
  static constexpr int Order = 1;
  void InstallModuleBindings(Container& module, Container& project) override {
    LoadFrom<IAssetBundlesAssetsManagerAsyncSync>(module, "top_panel_view");
    BindNode<TopPanelConfigEntity>(module, "top_panel_module_config");
    module.Bind<TopPanelManager>().ToSelf().Single();
    Provide<TopPanelViewManager, ITopPanelViewManager>(module);
    AddCommand<AddTopPanelBuiltIntObjectsToPoolCommand>(module);
    project.Bind<std::string>("hud_canvas").Value("HudCanvasBetweenPanels");
    TopPanelSignalsInstaller(module);
  }

  static void TopPanelSignalsInstaller(Container& module) {
    Tell<PreloaderExitFlowParametrizedSignal>(module, [](auto& panel) {
      panel.CreateView();
      panel.Refresh();
    });
    Tell<InventoryUpdatedSignal>(module, [](auto& panel) { panel.Refresh(); });
    Tell<OnLevelStartedSignal>(module, [](auto& panel) { panel.HideInventoryButton(); });
    const auto show = [](TopPanelViewManager& panel) { panel.ShowInventoryButton(); };
    Tell<OnMapEnteredSignal>(module, show);
    Tell<OnRegionsEnteredSignal>(module, show);
    Tell<OnLevelsEnteredSignal>(module, show);
  }
  template <class Signal>
  static void Tell(Container& module, void (*handler)(TopPanelViewManager&)) {
    Handle<Signal>(module,
                   [handler](Container& module, const Signal&) { handler(*module.Get<TopPanelViewManager>()); });
  }
};

}  // namespace

// In a level's screen: leaves it for the map. Unused in this game.
class GoBackButtonDataComponent final : public Component {
 public:
  void OnHomeButtonClick() {
    signalBus->Fire(GameFieldExitFlowParametrizedSignal{
        {levelManager->GetCurrentLevelIndex(), false, levelManager->GetCurrentLevel()}});
  }

  void Describe(Fields& fields) override {
    fields.Operation("OnHomeButtonClick", &GoBackButtonDataComponent::OnHomeButtonClick);
  }
  void Inject(Injector& needs) override {
    needs(signalBus);
    needs(levelManager);
  }

 private:
  std::shared_ptr<SignalBus> signalBus;
  std::shared_ptr<ILevelManager> levelManager;
};

ModuleLibrary TopPanelModule() {
  return Library<TopPanelProjectInstaller, TopPanelView, TopPanelDouble, GoBackButtonDataComponent>(
      "Zembla-Modules-TopPanel");
}

}  // namespace lumora
