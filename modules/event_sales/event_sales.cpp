#include "modules/event_sales/event_sales.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/services/signals.h"
#include "framework/contracts/views.h"
#include "modules/event_sales/event_assets.h"
#include "sdk/content/game_events/qv_game_events.h"
#include "sdk/economy/payments/qv_payment.h"

namespace lumora {

GameEvent GameEventWithSalesMapper::Map(const QVGameEvent& event) {
  if (event.TryGetString("eventType") != GameEventsWithSalesConstants::EVENT_TYPE) return nullptr;
  const auto sale = std::make_shared<GameEventWithSalesEntity>();
  sale->Id = event.Id();
  sale->Title = event.TryGetString("title").value_or(event.Name());
  sale->Ends = event.EndTime();
  sale->PopupId = event.GetString("popup_id");
  sale->PopupConfigId = event.GetString("popup_config");
  sale->AssetBundleName = event.GetString("asset_bundle_name");
  const QVConfigGroup packages = event.GetNode("packages");  // those that the store does not know are skipped
  for (const auto& child : packages.Variables())
    if (const auto package = child ? packages.TryGetPackage(child->Name) : std::nullopt)
      sale->PackageId.push_back(*package);
  return sale;
}

void GameEventsWithSalesViewManager::Inject(Injector& needs) {
  needs(signalBus);
  needs(purchaser);
  needs(messages);
  needs(localization);
  popups.Inject(needs);
  rest.Inject(needs);
}

void GameEventsWithSalesViewManager::TryToShow(const GameEvent& event) {
  const Sale sale = std::static_pointer_cast<GameEventWithSalesEntity>(event);
  if (!sale->PackageId.empty()) return waiting.push_back(sale);
  ZemblaLogger::LogError("The sale \"{0}\" is left out: the store knows none of its packages", {sale->Title});
}

void GameEventsWithSalesViewManager::OnMapEntered() {
  wasOnMap = true;
  if (!rest.Seconds()) ShowWaiting();
}

void GameEventsWithSalesViewManager::OnWelcomed() {
  wasWelcomed = true;
  if (!rest.Seconds()) ShowWaiting();
}

void GameEventsWithSalesViewManager::Tick() {
  constexpr double EnoughRest = 0.5;
  if (waiting.empty()) return rest.StartOver();
  if (rest.Seconds().value_or(0) >= EnoughRest) ShowWaiting();
}

void GameEventsWithSalesViewManager::ShowWaiting() {
  if (!wasOnMap || !wasWelcomed) return;
  for (const Sale& sale : std::exchange(waiting, {})) Show(sale);
}

void GameEventsWithSalesViewManager::Show(const Sale& sale) {
  const std::vector<QVGameEvent> current = QVGameEvents::GameEvents();
  const auto event = std::ranges::find(current, sale->Id, &QVGameEvent::Id);
  if (event == current.end()) return;  // it has ended in the meantime
  const auto opened = [this](BaseSkinnableSalePopup& popup) {
    popup.OnPurchaseStarted = [this](auto& popup, const Guid& package) { Purchase(popup, package); };
    popup.OnPurchaseCompleted = [this](auto& popup, bool success) { OnPurchaseCompletedHandler(popup, success); };
    popup.OnPurchaseStartedHandler();
  };
  const auto closed = [](BaseSkinnableSalePopup& popup) {
    popup.OnPurchaseStarted = {}, popup.OnPurchaseCompleted = {};
  };
  popups.OpenAs<BaseSkinnableSalePopup>(
      sale->PopupId, sale,
      {.OpenBehaviour = OpenBehaviour::Queue,
       .OnOpened = opened,
       .OnClosed = closed,
       .BundlesManagerAsync = std::make_shared<GameEventsAssetBundleAssetsManagerAsync>(*event, sale->AssetBundleName),
       .PopupConfig = sale->PopupConfigId});
}

void GameEventsWithSalesViewManager::Purchase(BaseSkinnableSalePopup& popup, const Guid& package) {
  const auto offer = std::make_shared<OfferConfigEntity>(OfferConfigEntity{.TallyholdPackageId = package});
  const auto done = [popup = Ref(popup)](bool success) {
    if (popup) popup->OnPurchaseCompletedHandler(success);
  };
  const auto paid = [=, this](const auto&) {
    signalBus->Fire(OnHardCurrencyPurchaseSuccessSignal{{offer}});  // the shop thanks
    done(true);
  };
  const auto failed = [=, this](const std::exception& error) {
    harmlessEnd.reset();
    if (const auto* const refusal = dynamic_cast<const QVPaymentFailException*>(&error);
        refusal && refusal->IsHarmless())
      harmlessEnd = {std::make_shared<QVPaymentFailException>(*refusal), offer};
    done(false);
  };
  purchaser->Purchase(package.Text(), "", paid, failed);
}

void GameEventsWithSalesViewManager::OnPurchaseCompletedHandler(BaseSkinnableSalePopup& popup, bool success) {
  if (success) return popup.Close();
  if (harmlessEnd) return signalBus->Fire(*harmlessEnd);  // the shop has words for it
  messages->ShowPopup({localization->GetTranslation("Oops!"), localization->GetTranslation("Something went wrong.")});
}

}  // namespace lumora
