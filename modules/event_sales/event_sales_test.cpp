#include <gmock/gmock.h>

#include "engine/assets/assets.h"
#include "engine/assets/content.h"
#include "engine/objects/template.h"
#include "engine/widgets/canvas.h"
#include "modules/event_sales/sale_popups.h"
#include "modules/game_events/testing.h"
#include "modules/testing.h"
#include "sdk/economy/payments/qv_payment.h"

namespace lumora {

ModuleLibrary InventoryModule();

namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::SizeIs;

// Answers when it is told to.
struct Till : PlaceholderShopPurchaser {
  using PlaceholderShopPurchaser::Purchase;
  void Purchase(const std::string& package, const std::string&, Success success, OnFailure failure) override {
    asked.push_back(package);
    pay = [success] { success(nullptr); };
    fail = [failure](const std::exception& error) { failure(error); };
  }
  std::vector<std::string> asked;
  Callback pay;
  OnFailure fail;
};
struct Messages : IMessagePopupViewManager {
  void ShowPopup(const BaseMessagePopupDataEntity&) override { ++shown; }
  int shown = 0;
};

class EventSales : public testing::Test {
 protected:
  // Of a package that the store has, and one that it lacks.
  static Json Content() {
    const Json known = Json::Object({{"npk", ShippedSettings()->Services.Store.BundledPackages.Items()[0].At("id")}});
    Json unknown = known;
    unknown["npk"] = known.At("npk").Text().substr(0, known.At("npk").Text().find(':') + 1) + Guid::New().Text();
    return Json::Object({{"eventType", "game-event-with-sales"},
                         {"popup_id", "Fair"},
                         {"popup_config", "FairPopups"},
                         {"asset_bundle_name", "fair"},
                         {"packages", Json::Object({{"known", known}, {"unknown", unknown}})}});
  }
  void Begin(const Json& content) {
    TestGameEvent event(3);
    event.values["content"] = content;
    events.emplace(std::vector{event},
                   ModuleLibraries{InventoryModule(), Library<PackagesSalePopup, SalePackageView>("Sales")});
    Container& project = events->game.project;
    project.Bind<IGameEventMapper<BaseGameEventEntity>>().To<GameEventWithSalesMapper>();
    project.Rebind<IPopupViewManager>().Instance(popups);
    project.Rebind<IShopPurchaser>().Instance(till);
    project.Rebind<IMessagePopupViewManager>().Instance(messages);
    project.Bind<IAssetsManagerAsync>().To<NoAssets>();
    project.Inject(view);
    for (const GameEvent& sale : project.Get<IGameEventsManager>()->GetEvents()) view.TryToShow(sale);
  }

  SkinnableSaleForTestPopup& OpenSale() {
    Begin(Content());
    view.OnWelcomed();
    view.OnMapEntered();
    auto& popup = events->game.world.Create("Sale").Add<SkinnableSaleForTestPopup>();
    popup.Init(popups->opened.back());
    popups->opened.back()->OnOpened(popup);
    return popup;
  }

  std::shared_ptr<NotedPopups> popups = std::make_shared<NotedPopups>();
  std::shared_ptr<Till> till = std::make_shared<Till>();
  std::shared_ptr<Messages> messages = std::make_shared<Messages>();
  std::optional<ProjectWithEvents> events;
  GameEventsWithSalesViewManager view;
};

TEST_F(EventSales, OpenOnceThePlayerIsOnTheMapAndWasWelcomed) {
  Begin(Content());
  view.OnMapEntered();
  EXPECT_THAT(popups->opened, IsEmpty());
  view.OnWelcomed();
  view.OnMapEntered();
  EXPECT_THAT(popups->names, ElementsAre("Fair of FairPopups"));
  EXPECT_THAT(events->game.errors, IsEmpty());
}

TEST_F(EventSales, ThatBeginDuringALevelWaitForTheMap) {
  Begin(Content());
  view.OnWelcomed();
  view.OnMapEntered();
  view.TryToShow(events->game.project.Get<IGameEventsManager>()->GetEvents().front());
  view.Tick();
  EXPECT_THAT(popups->opened, SizeIs(1));
  view.OnMapEntered();
  EXPECT_THAT(popups->opened, SizeIs(2));
}

TEST_F(EventSales, TellOfAFailureOnlyWhileTheyAreOpen) {
  auto& popup = OpenSale();
  const std::runtime_error error("declined");
  popup.BuyRandomPackage();
  till->fail(error);
  EXPECT_EQ(messages->shown, 1);
  popup.BuyRandomPackage();
  popups->opened.back()->OnClosed(popup);
  till->fail(error);
  EXPECT_EQ(messages->shown, 1);
  popup.BuyRandomPackage();
  EXPECT_THAT(till->asked, SizeIs(2));
}

TEST_F(EventSales, DimTheStallGentlyAsTheAnswerMayComeAtOnce) {
  Begin(Content());
  view.OnWelcomed();
  view.OnMapEntered();
  World& world = events->game.world;
  Assets& assets = world.Use<Assets>();
  AddEngineContent(assets);
  std::shared_ptr<Template> package;
  const TemplateSources sources{assets.classes, [](auto) { return nullptr; },
                                [&](auto, const auto&) { return package; }};
  const auto read = [&](const char* text) { return ReadTemplate(world, Json::Parse(text), sources); };
  package = read(R"({"components": [{"class": "Button"}, {"class": "SalePackageView", "buyButton": ""}]})");
  const auto stall = read(R"({
      "components": [{"class": "PackagesSalePopup", "title": "Title", "packagesContainer": "Shelf",
                      "packageTemplate": "Package", "busyObject": "Busy"}],
      "children": [{"name": "Title", "components": [{"class": "Text"}]}, {"name": "Shelf"}, {"name": "Busy"}]})");
  auto& popup = *Instantiate(events->game.project, *stall).Get<PackagesSalePopup>();
  popup.Init(popups->opened.back());
  popups->opened.back()->OnOpened(popup);

  world.First<Button>()->onClick.Fire();
  EXPECT_THAT(till->asked, SizeIs(1));
  const Object& cover = *popup.Owner().FindChild("Busy");
  const auto shade = [&](int frames) {
    events->game.Steps(frames);
    const auto* const group = cover.Get<CanvasGroup>();
    return !cover.IsActive() ? 0 : group ? group->alpha : 1;
  };
  EXPECT_LT(shade(2), 0.05);
  EXPECT_EQ(shade(60), 1);
  till->fail(std::runtime_error("declined"));
  EXPECT_EQ(shade(1), 0);
}

TEST_F(EventSales, ThankForWhatIsPaidOnceTheyAreGone) {
  auto& popup = OpenSale();
  std::string thanked;
  const Subscription shop = events->game.project.Get<SignalBus>()->On<OnHardCurrencyPurchaseSuccessSignal>(
      [&](const auto& signal) { thanked += signal.PurchasedOffer.OfferConfigEntity->TallyholdPackageId.Text(); });
  popup.BuyRandomPackage();
  popups->opened.back()->OnClosed(popup);
  events->game.world.Destroy(popup.Owner());
  events->game.Steps(1);
  till->pay();
  EXPECT_EQ(thanked, till->asked.back());
}

TEST_F(EventSales, LeaveItToTheShopToTellWhatIsNoFailure) {
  using enum QVPaymentFailException::ReasonEnum;
  auto& popup = OpenSale();
  int told = 0;
  const Subscription shop = events->game.project.Get<SignalBus>()->On<OnPurchaseFailSignal>(
      [&](const auto& signal) { told += signal.Error != nullptr; });
  for (const auto reason : {UserCancelled, ExistingPurchasePending, PaymentDeclined, DuplicateTransaction}) {
    popup.BuyRandomPackage();
    till->fail(QVPaymentFailException(reason, ""));
  }
  EXPECT_EQ(told, 3);
  EXPECT_EQ(messages->shown, 1) << "the bank has declined";
}

TEST_F(EventSales, ThatLackSomethingCostOneErrorAndStayAway) {
  for (const char* key : {"popup_id", "popup_config", "asset_bundle_name", "packages", "known"}) {
    Json content = Content();
    (content.At("packages").Find(key) ? content["packages"] : content).Remove(key);
    Begin(content);
    view.OnWelcomed();
    view.OnMapEntered();
    EXPECT_THAT(popups->opened, IsEmpty()) << key;
    EXPECT_THAT(events->game.errors, ElementsAre(HasSubstr("is left out"))) << key;
  }
}

}  // namespace
}  // namespace lumora
