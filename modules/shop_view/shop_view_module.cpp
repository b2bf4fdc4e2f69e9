#include "framework/config/checked_repository.h"
#include "framework/module_frame/bindings.h"
#include "modules/shop_view/offer_provider_view_manager.h"
#include "modules/shop_view/persistent_shop_offer_selector.h"
#include "modules/shop_view/purchase_result_popups.h"
#include "modules/shop_view/shop_button.h"
#include "modules/shop_view/shop_check.h"
#include "modules/shop_view/shop_shelves.h"
#include "modules/shop_view/shop_view.h"
#include "modules/shop_view/shop_view_display_handler.h"
#include "modules/shop_view/shop_view_manager.h"
#include "ui/asset_bundles/config_asset_bundles.h"

namespace lumora {
namespace {

constexpr const char* ShopNode = "shop_module_config";
constexpr const char* GroupsNode = "shop_module_config.shops.persistent_shop.groups";

struct GroupConfigEntityMapper : IMapper<QVConfigGroup, GroupConfigEntity> {
  std::shared_ptr<GroupConfigEntity> Map(const QVConfigGroup& model) override {
    return std::make_shared<GroupConfigEntity>(GroupConfigEntity{
        .Id = model.GetString("id"),
        .TemplateId = model.GetString("template_id"),
        .AssetBundleConfigPath = AssetBundlePathUtility::TryGetFullPathToAssetBundle(GroupsNode, model).value_or(""),
        .SortPriority = model.GetInt("sort_priority")});
  }
};
struct ShopViewConfigEntityMapper : IMapper<QVConfigGroup, ShopViewConfigEntity> {
  std::shared_ptr<ShopViewConfigEntity> Map(const QVConfigGroup& model) override {
    return std::make_shared<ShopViewConfigEntity>(
        ShopViewConfigEntity{.Enabled = model.TryGetBool("enabled").value_or(true),
                             .PurchaseSucceededTemplateId = model.GetString("purchase_succeeded_template_id"),
                             .PurchaseFailedTemplateId = model.GetString("purchase_failed_template_id"),
                             .SpinnerTemplateId = model.GetString("spinner_template_id")});
  }
};

class InitializeShopViewDisplayHandlerCommand : public SimpleCommand {
 public:
  void Inject(Injector& needs) { needs(handler); }
  int Order() const override { return 1001; }
  std::string Description() const override { return "Initialize Shop View Display Handler"; }
  void Run() override { handler->Initialize(); }

 private:
  std::shared_ptr<IShopViewDisplayHandler> handler;
};

struct ShopViewProjectInstaller : BaseProjectInstaller {
  void InstallModuleBindings(Container& module, Container& project) override {
    project.Bind<Container>("ShopViewContainer").Instance(module.Unowned());
    LoadFrom(module, "shop_view_module");
    InstallConfig<class ShopViewPopupsConfigInstallScriptableObjectCommand>(module, "ShopPopups");
    InstallConfig<class ShopTemplatesInstallScriptableObjectCommand>(module, "ShopTemplates");
    AddCommand<InitializeShopViewDisplayHandlerCommand>(module);

    module.Bind<IMapper<QVConfigGroup, GroupConfigEntity>>().To<GroupConfigEntityMapper>();
    module.Bind<IMapper<QVConfigGroup, ShopViewConfigEntity>>().To<ShopViewConfigEntityMapper>();
    BindGroups<GroupConfigEntity>(module, GroupsNode);
    BindNode<ShopViewConfigEntity>(module, ShopNode);
    CheckConfig(module, CheckShop);
    Provide<OfferProviderViewManager, IOfferProviderViewManager>(module);
    Provide<ShopViewManager, IShopViewManager>(module);
    Provide<ShopViewDisplayHandler, IShopViewDisplayHandler>(module);
    Provide<PersistentShopOfferSelector, IShopOfferSelector>(module);

    Handle<OpenShopSignal>(module, [](Container& module, const OpenShopSignal& signal) {
      module.Get<ShopViewDisplayHandler>()->ShowShop(signal);
    });
    const auto tellSuccess = [](Container& module, const auto& signal) {
      module.Get<ShopViewManager>()->OnPurchaseSuccess(signal.PurchasedOffer.OfferConfigEntity);
    };
    Handle<OnHardCurrencyPurchaseSuccessSignal>(module, tellSuccess);
    Handle<OnSoftCurrencyPurchaseSuccessSignal>(module, tellSuccess);
    Handle(module, &ShopViewManager::OnPurchaseFail);
  }
};

}  // namespace

// The shop's window with its groups, sections and offers, and what the player is told after a purchase.
ModuleLibrary ShopViewModule() {
  return Library<ShopViewProjectInstaller, ShopTemplatesInstaller, ShopViewBundleAsset, OfferViewProviderBundleAsset,
                 ShopView, GroupTemplate, SectionTemplate, LumoraOfferTemplate, LumoraOfferRewards,
                 LumoraShopPurchaseSuccess, LumoraShopPurchaseFail, DisplayShopViewOnClick>("Zembla-Modules-ShopView");
}

}  // namespace lumora
