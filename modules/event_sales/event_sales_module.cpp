#include <set>

#include "engine/assets/assets.h"
#include "framework/config/config_check.h"
#include "framework/contracts/levels.h"
#include "framework/module_frame/bindings.h"
#include "modules/event_sales/sale_popups.h"
#include "sdk/content/game_events/qv_game_event.h"
#include "ui/popups/popups_config.h"

namespace lumora {
namespace {

void CheckSale(Container& module, const QVGameEvent& event, const QVGameEvent*) {
  ExpectText(event, "title");
  const QVConfigGroup packages = event.GetNode("packages");
  if (packages.Variables().empty()) Refuse(event, "packages", "it sells nothing");
  std::set<Guid> sold;
  for (const auto& package : packages.Variables()) {
    if (!package || !packages.TryGetPackage(package->Name))
      Refuse(packages, package ? package->Name : "", "the store has no such package");
    if (!sold.insert(packages.GetPackageId(package->Name)).second)
      Refuse(packages, package->Name, "the sale has this package twice");
  }
  module.Get<GameEventWithSalesMapper>()->Map(event);

  const std::string list = event.GetString("popup_config"), name = event.GetString("asset_bundle_name");
  const std::string place = "asset_bundles." + name + ".bundle";
  if (!event.TryGetBinaryInfo(place)) Refuse(event, "asset_bundle_name", "there is no bundle at \"" + place + '"');
  const auto bundle = event.GetAssetBundleSync(place);
  const auto popups = bundle->Load<PopupsConfigInstaller>(list);
  if (!popups) Refuse(event, "popup_config", "the bundle has no list of windows \"" + list + '"');
  const PopupConfigEntity* const popup = popups->PopupsConfigEntity.GetConfig(event.GetString("popup_id"));
  if (!popup) Refuse(event, "popup_id", "\"" + list + "\" has no such window");
  const auto look =
      popup->TemplateToInstantiate ? popup->TemplateToInstantiate : bundle->Load<Template>(popup->TemplatePath);
  if (!look || !look->Top().Get<BaseSkinnableSalePopup>())
    Refuse(event, "popup_id", "the top of its template is no PackagesSalePopup");
  if (const auto* const window = look->Top().Get<PackagesSalePopup>())
    for (const auto& package : packages.Variables())
      if (packages.TryGetPackage(package->Name)->Goods.size() > window->Places())
        Refuse(packages, package->Name, "its window has too few places for what this package brings");
}

struct GameEventsWithSalesProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    module.Bind<GameEventsWithSalesViewManager>().ToSelf().Single();
    project.Bind<ITickable>().From<GameEventsWithSalesViewManager>(module).Single();
    module.Bind<GameEventsWithSalesSubject>().ToSelf();
    module.Bind<GameEventWithSalesMapper>().ToSelf();
    project.Bind<IGameEventSubject>().From<GameEventsWithSalesSubject>(module);
    project.Bind<IGameEventMapper<BaseGameEventEntity>>().From<GameEventWithSalesMapper>(module);
    CheckEvents(module, GameEventsWithSalesConstants::EVENT_TYPE, CheckSale);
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
