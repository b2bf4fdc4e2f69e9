/*
 * Binds the inventory classes into the module's container and connects signals to their methods,
 * so that senders need not know the manager.
 */
#include "framework/contracts/story.h"
#include "framework/module_frame/bindings.h"
#include "modules/inventory/inventory_manager.h"

namespace lumora {
namespace {

struct InventoryProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container&) override {
    LoadFrom(module, "inventory_module");
    InstallConfig<class InventoryInstallScriptableObjectCommand>(module, "InventoryPopupsConfigInstaller");
    module.Bind<IQVInventory>().To<QVInventoryWrapper>();
    // One manager serves four interfaces; the handlers below ask for the concrete class.
    Provide<InventoryManager, IItemsManager, IInventoryManager, IInventoryItemsInfoManager, IItemsIconsManager>(module);

    // GrantItems fires this signal itself and relies on the freeze being in place before it reads
    // its first balance.
    Handle<LockInventoryItemsSignal>(
        module, [](Container& module, const auto& signal) { module.Get<InventoryManager>()->LockItems(signal.Items); });
    Handle<UnlockInventoryItemSignal>(
        module, [](Container& module, const auto& signal) { module.Get<InventoryManager>()->UnlockItem(signal.Item); });
    // HideAnnounced belongs to none of the interfaces, so it is reached through the concrete
    // class.
    Handle<OnMissionCanceledSignal>(
        module, [](Container& module, const auto&) { module.Get<InventoryManager>()->HideAnnounced(); });
    Handle<OpenInventoryButtonClickedSignal>(
        module, [](Container& module, const auto&) { module.Get<IInventoryViewManager>()->OpenInventory(); });
  }
};

}  // namespace

// The player's currencies and items, on top of the SDK's inventory.
ModuleLibrary InventoryModule() { return Library<InventoryProjectInstaller>("Zembla-Modules-Inventory"); }

}  // namespace lumora
