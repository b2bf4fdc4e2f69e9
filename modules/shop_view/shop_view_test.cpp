#include <gmock/gmock.h>

#include "base/text.h"
#include "engine/assets/content.h"
#include "engine/widgets/canvas.h"
#include "modules/shop_view/offer_template.h"
#include "modules/shop_view/shop_button.h"
#include "modules/shop_view/shop_shelves.h"
#include "modules/shop_view/shop_templates.h"
#include "modules/shop_view/shop_view.h"
#include "modules/testing.h"
#include "sdk/content/config/testing.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

ModuleLibrary IconMapModule();
ModuleLibrary InventoryModule();
ModuleLibrary OfferProviderModule();
ModuleLibrary ShopViewModule();

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

// Offers are listed as "section/priority/template/cost".
Json ShopConfig(const std::vector<std::string>& offers) {
  const auto item = [](const char* id, int amount) {
    return Json::Object(
        {{"item", Json::Object({{"nit", std::string("ItemID#7c1f4d52-9b3e-4a68-8d27-5e0a6c91b3f4:") + id}})},
         {"amount", amount}});
  };
  Json config = Json::Parse(R"({"shop_module_config": {
      "purchase_succeeded_template_id": "", "purchase_failed_template_id": "", "spinner_template_id": "",
      "shops": {"persistent_shop": {"groups": {
          "upper": {"id": "upper", "sort_priority": 2, "template_id": "shelf"},
          "lower": {"id": "lower", "sort_priority": 1, "template_id": "shelf"},
          "lost": {"id": "lost", "sort_priority": 3, "template_id": "none"}}}},
      "offer_providers": {"persistent_offer_provider": {"sections": {
          "b": {"id": "b", "group_id": "upper", "sort_priority": 2, "template_id": "row"},
          "a": {"id": "a", "group_id": "upper", "sort_priority": 1, "template_id": "row"}}}}}})");
  Json& all = config["shop_module_config"]["offer_providers"]["persistent_offer_provider"]["offers"];
  all = Json::Object();
  for (const std::string& offer : offers) {
    const auto parts = Split(offer, '/');
    all["offer" + std::to_string(all.Members().size())] = Json::Object(
        {{"section_id", parts[0]},
         {"sort_priority", std::stoi(parts[1])},
         {"template_id", parts[2]},
         {"title_localization_key", "Title"},
         {"soft_currency_package",
          Json::Object(
              {{"id", offer},
               {"costs", Json::Object({{"c", item("bb36a225-dda1-420b-95a5-533d607ac43b", std::stoi(parts[3]))}})},
               {"items", Json::Object({{"i", item("8450d31c-e705-4132-933d-75f025584ded", 7)}})}})}});
  }
  return config;
}

struct Shop : testing::Test {
  struct Till : PlaceholderShopManager {
    void OfferPurchaseRequest(const OfferPurchaseEntity& purchase) override { purchases.push_back(purchase); }
    std::vector<OfferPurchaseEntity> purchases;
  };

  void Open(const Json& config, const ShippedFiles& bundles = {}) {
    SdkSetup setup = OfflineSdk(config);
    const auto settings = ShippedSettings();
    setup.settings = settings;
    game.emplace(
        ModuleLibraries{InventoryModule(), IconMapModule(), OfferProviderModule(), ShopViewModule(),
                        Library<ShopOpenDataScriptableObject, BinariesPackage>("OfTheHud")},
        std::vector<ZipFile>{
            bundles.Pack(*settings),
            {"Shelf.json", R"({"name": "Shelf", "components": [{"class": "GroupTemplate", "SectionContainer": "In"}],
                                        "children": [{"name": "In"}]})"},
            {"Row.json", R"({"name": "Row", "components": [{"class": "SectionTemplate"}]})"},
            {"Card.json", R"({"name": "Card", "components": [{"class": "LumoraOfferTemplate"}]})"},
            {"Plain.json", R"({"name": "Plain"})"},
            {"Window.json", R"({"name": "Window", "components": [{"class": "ShopView", "spinnerContainer": ""}]})"},
            {"Reason.json", R"({"class": "ShopOpenDataScriptableObject"})"},
            {"Button.json", R"({"components": [{"class": "DisplayShopViewOnClick", "plusIcon": "Plus",
                                         "shopOpenData": "Reason"}], "children": [{"name": "Plus", "active": false}]})"}},
        setup);
    InitSdk();
    const auto load = [this](const char* name) { return game->world.Use<Assets>().Load<Template>(name); };
    game->project.Rebind<ShopTemplates>().Value({{{"shelf", load("Shelf")}},
                                                 {{"row", load("Row")}},
                                                 {{"card", load("Card")}, {"plain", load("Plain")}},
                                                 load("Plain")});
    game->project.Rebind<IPopupViewManager>().Instance(popups);
    game->project.Rebind<IShopManager>().Instance(till);
    game->project.Bind<IAssetsManagerAsync>().To<NoAssets>();
  }
  template <class T>
  std::shared_ptr<T> Get() {
    return game->project.Get<T>();
  }

  std::shared_ptr<NotedPopups> popups = std::make_shared<NotedPopups>();
  std::shared_ptr<Till> till = std::make_shared<Till>();
  std::optional<TestProject> game;
};

TEST_F(Shop, ShowsGroupsSectionsAndOffersInTheirOrder) {
  Open(ShopConfig({"a/2/card/5", "b/1/card/6", "a/1/card/7", "a/0/plain/8", "a/0/wrong/9", "nowhere/1/card/1"}));
  const auto groups = Get<IShopViewManager>()->GetGroups();
  ASSERT_EQ(groups.size(), 2u);
  EXPECT_EQ(groups[0]->Get<IGroupView>()->Id(), "lower");
  EXPECT_EQ(groups[0]->FindChild("In")->ChildCount(), 0u);
  EXPECT_THAT(game->errors,
              ElementsAre("Could not find offer template ID: wrong", "Can't find group definition for id lost"));

  const auto reason = std::make_shared<ShopOpenDataScriptableObject>();
  groups[1]->Get<IGroupView>()->SetAnalyticsData(reason);
  for (LumoraOfferTemplate* const offer : groups[1]->All<LumoraOfferTemplate>()) {
    offer->OnBuyButtonPressed();
    offer->OnBuyButtonPressed();
    game->world.Step(0.3);
  }
  std::vector<int> prices;
  for (const OfferPurchaseEntity& purchase : till->purchases) {
    prices.push_back(purchase.OfferConfigEntity->SoftCurrencyPackage->Costs[0].Amount);
    EXPECT_EQ(purchase.GroupId, "upper");
    EXPECT_EQ(purchase.AnalyticsShopViewData, reason);
  }
  EXPECT_THAT(prices, ElementsAre(7, 5, 6));
}

TEST_F(Shop, AGroupMayComeOutOfABundleOfTheConfiguration) {
  Json config = ShopConfig({});
  ShippedFiles bundles;
  const auto give = [&](const std::string& group, const std::string& look) {
    Json& own = config["shop_module_config"]["shops"]["persistent_shop"]["groups"][group];
    own["asset_bundle"]["android"]["view"] = bundles.Add(
        "bundle", "shelves/" + group + "/1",
        WriteZip({{"ShopViewBundleAsset.json", R"({"class": "ShopViewBundleAsset", "Template": ")" + look + "\"}"},
                  {"Stand.json", R"({"name": "Stand", "components": [{"class": "GroupTemplate"}]})"}}));
  };
  give("lost", "Stand");
  give("upper", "Nothing");
  Open(config, bundles);
  std::vector<std::string> names;
  for (const Object* group : Get<IShopViewManager>()->GetGroups()) names.push_back(group->name);
  EXPECT_THAT(names, ElementsAre("Shelf(Clone)", "Shelf(Clone)", "Stand(Clone)"));
  EXPECT_THAT(game->errors, testing::Contains(HasSubstr("Falling back to built-in template, failed to load group")));
}

TEST_F(Shop, TellsItsContentAsData) {
  Open(ShopConfig({"a/2/card/5", "a/1/card/7"}));
  const auto groups = Get<IShopOfferSelector>()->GetShopData().GroupDataEntities;
  ASSERT_EQ(groups.size(), 1u) << "those without sections are left out";
  ASSERT_EQ(groups[0].SectionDataEntites.size(), 2u);
  EXPECT_EQ(groups[0].SectionDataEntites[0].Section->Id, "b");
  EXPECT_EQ(groups[0].SectionDataEntites[1].Offers[0]->SortPriority, 2);
}

TEST_F(Shop, OpensOneAtATimeAndAgainWhenItCouldNotOpen) {
  Open(ShopConfig({}));
  const auto shop = Get<IShopViewDisplayHandler>();
  shop->Initialize();
  std::string heard;  // by whoever makes room for it
  const auto signals = Get<SignalBus>();
  const Subscription opens = signals->On<OpenShopSignal>([&](auto&) { heard += "opens "; });
  const Subscription closes = signals->On<OnShopViewClosedSignal>([&](auto&) { heard += "closed "; });
  popups->isBroken = true;
  game->Fire(OpenShopSignal{});
  game->Steps(1);
  EXPECT_FALSE(shop->IsShopOpen());
  EXPECT_EQ(heard, "opens closed ");
  popups->isBroken = false;
  game->Fire(OpenShopSignal{});
  game->Fire(OpenShopSignal{});
  EXPECT_TRUE(shop->IsShopOpen());
  game->Fire(OnShopViewClosedSignal{});
  EXPECT_FALSE(shop->IsShopOpen());
  EXPECT_THAT(popups->names, ElementsAre("ShopView", "ShopView"));
}

TEST_F(Shop, IsOffWithoutItsConfigurationOrWithABrokenOne) {
  Open(Json::Parse(R"({"shop_module_config": {"enabled": true}})"));
  for (int i = 0; i < 2; ++i) game->Fire(OpenShopSignal{});
  EXPECT_THAT(game->errors, ElementsAre(HasSubstr("There is no shop")));
  EXPECT_THAT(popups->names, IsEmpty());
}

TEST_F(Shop, OpensFromAButtonWhosePlusHidesMeanwhile) {
  Open(ShopConfig({}));
  Get<IShopViewDisplayHandler>()->Initialize();
  const auto button = game->world.Use<Assets>().Load<Template>("Button");
  Object& made = Instantiate(game->project, *button);
  Object& plus = *made.FindChild("Plus");
  EXPECT_TRUE(plus.IsActive());
  made.Get<DisplayShopViewOnClick>()->Click();
  EXPECT_THAT(popups->names, ElementsAre("ShopView"));
  EXPECT_FALSE(plus.IsActive());
  game->Fire(OnShopViewClosedSignal{});
  EXPECT_TRUE(plus.IsActive());
}

TEST_F(Shop, NobodyCanTapUntilTheirOwnPurchaseHasEnded) {
  Open(ShopConfig({}));
  const Object& window = Instantiate(game->project, *game->world.Use<Assets>().Load<Template>("Window"));
  const auto isBusy = [&] {
    game->Steps(1);
    return std::ranges::any_of(window.All<CanvasGroup>(), &CanvasGroup::takesTouches);
  };
  const auto offer = std::make_shared<OfferConfigEntity>(), earlier = std::make_shared<OfferConfigEntity>();
  game->Fire(OnPurchaseStartedSignal{});
  game->Fire(OnHardCurrencyPurchaseInitiatedSignal{{offer}});
  game->Fire(OnHardCurrencyPurchaseSuccessSignal{{earlier}});  // a parent has agreed at last
  EXPECT_TRUE(isBusy());
  game->Fire(OnHardCurrencyPurchaseSuccessSignal{{offer}});
  EXPECT_FALSE(isBusy());
  game->Fire(OnPurchaseStartedSignal{});
  game->Fire(OnSoftCurrencyPurchaseSuccessSignal{{earlier}});
  EXPECT_FALSE(isBusy()) << "items are traded at once";
}

TEST_F(Shop, APurchaseDimsTheScreenGentlyAndForNoAnswerThatComesAtOnce) {
  Open(ShopConfig({}));
  const Object& window = Instantiate(game->project, *game->world.Use<Assets>().Load<Template>("Window"));
  const auto shade = [&](int frames) {
    game->Steps(frames);
    const auto* const group = window.InChildren<CanvasGroup>();
    return group ? group->alpha : 0;
  };
  const auto offer = std::make_shared<OfferConfigEntity>();
  game->Fire(OnPurchaseStartedSignal{});
  EXPECT_LT(shade(2), 0.05);
  EXPECT_EQ(shade(60), 1);
  game->Fire(OnPurchaseFailSignal{nullptr, offer});
  EXPECT_GT(shade(2), 0.9);
  EXPECT_EQ(shade(60), 0);
  EXPECT_EQ(window.ChildCount(), 0u);
}

TEST_F(Shop, TellsHowAPurchaseEnded) {
  Open(ShopConfig({}));
  const auto forMoney = std::make_shared<OfferConfigEntity>(), forCrystals = std::make_shared<OfferConfigEntity>();
  forCrystals->SoftCurrencyPackage = std::make_shared<SoftCurrencyPackageEntity>();
  forCrystals->SoftCurrencyPackage->Costs = {{QVInventoryItemsGenerated::Crystal(), 10}};
  game->Fire(OnHardCurrencyPurchaseSuccessSignal{{forMoney}});
  game->Fire(OnSoftCurrencyPurchaseSuccessSignal{{forCrystals}});
  game->Fire(OnPurchaseFailSignal{nullptr, forMoney});
  game->Fire(OnPurchaseFailSignal{nullptr, forCrystals});
  EXPECT_THAT(popups->names,
              ElementsAre("ShopPurchaseSuccess", "ShopPurchaseSuccess", "ShopPurchaseFail", "ShopNotEnoughCurrency"));
}

TEST_F(Shop, OnlyWhoWaitsForAnAnswerNeedsNoTimeToLookAtIt) {
  Open(ShopConfig({}));
  for (const bool isOpen : {true, false}) {
    popups->isOpen = isOpen;
    game->Fire(OnHardCurrencyPurchaseSuccessSignal{{std::make_shared<OfferConfigEntity>()}});
    EXPECT_EQ(popups->opened.back()->IsAnswer, isOpen);
  }
}

TEST_F(Shop, AWindowThatIsKeptShowsEachGroupOnce) {
  Open(ShopConfig({"a/2/card/5"}));
  ShopView& view = *Instantiate(game->project, *game->world.Use<Assets>().Load<Template>("Window")).Get<ShopView>();
  const auto request = std::make_shared<PopupDataEntity>();
  request->PopupId = ShopView::PopupId;
  request->Data = ShopView::DataFor<ShopView>(std::make_shared<ShopOpenDataScriptableObject>());
  for (int time = 0; time < 2; ++time) {
    view.Init(request);
    game->Steps(1);
    EXPECT_EQ(game->world.All<GroupTemplate>().size(), 2u);
    view.Reset();
  }
}

TEST_F(Shop, ItsContainerIsKnownByItsId) {
  Open(ShopConfig({}));
  EXPECT_TRUE(game->project.Find<Container>("ShopViewContainer"));
}

}  // namespace
}  // namespace lumora
