#include "framework/contracts/levels.h"
#include "framework/module_frame/bindings.h"
#include "modules/event_sales/sale_popups.h"

namespace lumora {
namespace {

struct GameEventsWithSalesProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<GameEventsWithSalesViewManager>().ToSelf().Single();
    project.Bind<ITickable>().From<GameEventsWithSalesViewManager>(module).Single();
    module.Bind<GameEventsWithSalesSubject>().ToSelf();
    module.Bind<GameEventWithSalesMapper>().ToSelf();
    project.Bind<IGameEventSubject>().From<GameEventsWithSalesSubject>(module);
    project.Bind<IGameEventMapper<BaseGameEventEntity>>().From<GameEventWithSalesMapper>(module);
    module.Bind<SalesInShop>().ToSelf();
    project.Bind<IBetterPackages>().From<SalesInShop>(module);
    const auto onMapEntered = [](Container& module, const auto&) {
      module.Get<GameEventsWithSalesViewManager>()->OnMapEntered();
    };
    Handle<OnRegionsEnteredSignal>(module, onMapEntered);  // each kind of map has regions
    Handle<OnLevelsEnteredSignal>(module, onMapEntered);
    Handle<OnPreloaderCompletePopupClosedSignal>(
        module, [](Container& module, const auto&) { module.Get<GameEventsWithSalesViewManager>()->OnWelcomed(); });
  }
};

}  // namespace

ModuleLibrary GameEventsWithSalesModule() {
  return Library<GameEventsWithSalesProjectInstaller, SalePackageView, PackagesSalePopup, SkinnableSaleForTestPopup>(
      "Zembla-Modules-GameEventsWithSales");
}

}  // namespace lumora
