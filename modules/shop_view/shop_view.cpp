#include "modules/shop_view/shop_view.h"

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "engine/time/tween.h"
#include "engine/widgets/canvas.h"
#include "framework/views/ui_utils.h"

namespace lumora {

void ShopView::Describe(Fields& fields) {
  Popup::Describe(fields);
  fields("groupContainer", groupContainer);
  fields("spinnerContainer", spinnerContainer);
}

void ShopView::Inject(Injector& needs) {
  needs(container);
  needs(shopViewManager);
  needs(templates);
  needs(signalBus);
}

void ShopView::Start() {
  for (Object* const group : shopViewManager->GetGroups()) {
    if (groupContainer) group->SetParent(groupContainer.Get());
    if (auto* const view = group->Get<IGroupView>()) view->SetAnalyticsData(Data());
  }
  if (spinnerContainer) return;
  ZemblaLogger::LogError("spinnerContainer == null, please assign property for the ShopView in editor");
  spinnerContainer = Owner();
}

// --- the spinner

// What was bought earlier, or by somebody else, may arrive meanwhile.
void ShopView::Enabled() {
  const auto end = [this](const Offer& offer) {
    if (!payment || payment == offer) HideSpinner();
  };
  const auto success = [=](const auto& signal) { end(signal.PurchasedOffer.OfferConfigEntity); };
  purchases.push_back(signalBus->On<OnPurchaseStartedSignal>([this](const auto&) {
    payment = nullptr;
    ShowSpinner();
  }));
  purchases.push_back(signalBus->On<OnHardCurrencyPurchaseInitiatedSignal>(
      [this](const auto& signal) { payment = signal.PurchasedOffer.OfferConfigEntity; }));
  purchases.push_back(signalBus->On<OnPurchaseFailSignal>([=](const auto& signal) { end(signal.PurchasedOffer); }));
  purchases.push_back(signalBus->On<OnHardCurrencyPurchaseSuccessSignal>(success));
  purchases.push_back(signalBus->On<OnSoftCurrencyPurchaseSuccessSignal>(success));
}

void ShopView::Disabled() {
  purchases.clear();
  HideSpinner();
}

void ShopView::ShowSpinner() {
  HideSpinner();
  if (!templates->SpinnerTemplate) return ZemblaLogger::LogError("Shop spinner template is null");
  spinner = UIUtils::FadeIn(Instantiate(*container, *templates->SpinnerTemplate, spinnerContainer.Get()));
  // A store may answer in days, when somebody has to agree: what was bought comes then, wherever the player is.
  constexpr double Patience = 60;
  GetWorld().Use<Tweens>().Call(Patience, [this] { HideSpinner(); }).LivesWith(*spinner).Unscaled();
}

// It gives way to the popup that tells the answer, whose own shade comes as soon as its pictures are there.
void ShopView::HideSpinner() {
  const Ref leaving = std::exchange(spinner, nullptr);
  if (!leaving) return;
  leaving->takesTouches = false;
  GetWorld().Use<Tweens>().Kill(*leaving);
  tween::Fade(*leaving, 0, 0.2f).With(Ease::InQuad).Opening().OnComplete([leaving] {
    leaving->GetWorld().Destroy(leaving->Owner());
  });
}

}  // namespace lumora
