#include "ui/hud/variants_panel.h"

#include "engine/device/input.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/controls.h"
#include "framework/views/ui_utils.h"

namespace lumora {

void HudVariantsContainerView::Describe(Fields& fields) {
  fields("confirmButton", confirmButton);
  fields("confirmButtonDesaturated", confirmButtonDesaturated);
  fields("hudVariantDescription", hudVariantDescription);
  fields("hudVariantView", hudVariantView);
  fields("variantsRootObject", variantsRootObject);
  fields.Operation("SetDefaultVariant", &HudVariantsContainerView::SetDefaultVariant);
}

void HudVariantsContainerView::Inject(Injector& needs) {
  needs(container);
  needs(playerProfileManager);
}

void HudVariantsContainerView::Created() {
  Keep(confirmButton->onClick.On([this] { OnConfirmHandler(); }));
  confirmButton->Owner().SetActive(false);
}

bool HudVariantsContainerView::SetVariants(const HudVariants& variants) {
  Owner().SetActive(true);
  Reset();
  for (const auto& variant : variants) Add(variant);
  return isLocked;
}

void HudVariantsContainerView::Add(const std::shared_ptr<HudVariantViewEntity>& variant) {
  auto& view = *Instantiate(*container, *hudVariantView, variantsRootObject.Get()).Get<HudVariantView>();
  hudVariantViews.emplace_back(view);
  view.Owner().name = "Look" + std::to_string(hudVariantViews.size());
  view.Set(variant);
  view.SetTrophy(trophyStatus);
  view.OnSelected = [this](HudVariantView& view) { OnSelectedHandler(&view); };

  if (!variant->WasCompleted) {
    const bool isFirst = !expectedDefaultSelectedVariant && variant->VariantType == HudVariantType::Upgrade;
    if (isFirst || variant->IsWorn) expectedDefaultSelectedVariant = view;
  } else if (std::erase(variantsToAnimateFade, variant->MissionId) == 0) {
    view.SetState(HudVariantState::ForceFade);
  } else {
    isLocked = true;
    view.SetState(HudVariantState::Fade);
    view.Keep(view.OnFadeComplete.On([this] { OnFadeComplete.Fire(); }));
    playerProfileManager->Save();
  }
}

void HudVariantsContainerView::Reset() {
  variantsRootObject->DestroyChildren();
  hudVariantViews.clear();
  selectedView = expectedDefaultSelectedVariant = nullptr;
  hudVariantDescription->Owner().SetActive(false);
  isLocked = false;
  LetConfirm(false);
}

void HudVariantsContainerView::SetDefaultVariant() {
  isLocked = false;
  if (!expectedDefaultSelectedVariant) return;
  OnSelectedHandler(expectedDefaultSelectedVariant.Get());
  LetConfirm(selectedView->CachedEntity->IsWorn);  // which changes nothing
  calmSince = GetWorld().clock.now;
}

// Whoever taps a talk away may go on tapping where the button will be. The looks tell him that it is their turn.
void HudVariantsContainerView::Update() {
  constexpr double Calm = 2;  // seconds
  World& world = GetWorld();
  const Input& input = world.Use<Input>();
  if (input.WentDown()) calmSince = world.clock.now;
  if (!selectedView || confirmButton->Owner().IsActive()) return;
  if (world.clock.now - calmSince >= Calm) LetConfirm(true);
  if (input.WentDown() && !UIUtils::RectOnScreen(*variantsRootObject).Contains(input.Position())) Hop();
}

void HudVariantsContainerView::Hop() {
  constexpr float Height = 50;
  if (hop.IsActive()) return;
  Object& looks = *variantsRootObject;
  hop = tween::MoveAnchored(looks, looks.GetPlace().position + Vec2(0, Height), 0.13).Yoyo(2);
}

void HudVariantsContainerView::OnSelectedHandler(const HudVariantView* selected) {
  if (isLocked) return;
  for (size_t i = 0; i < hudVariantViews.size(); ++i) {
    HudVariantView& view = *hudVariantViews[i];
    if (view.IsFaded()) continue;
    view.SetState(&view == selected ? HudVariantState::Select : HudVariantState::Default);
    if (&view != selected) continue;
    selectedView = view;
    hudVariantDescription->Owner().SetActive(view.CachedEntity->VariantType == HudVariantType::Submission);
    hudVariantDescription->Set(*view.CachedEntity, i);
    OnSelectedEvent.Fire(view.CachedEntity->MissionId);
  }
  LetConfirm(selectedView.Get());
}

void HudVariantsContainerView::OnConfirmHandler() {
  if (!selectedView) return;
  const auto variant = std::exchange(selectedView, nullptr)->CachedEntity;
  if (!variant->IsWin) variantsToAnimateFade.push_back(variant->MissionId);
  variant->WasCompleted = true;
  Call(OnVariantConfirmed, variant->MissionId);
}

void HudVariantsContainerView::LetConfirm(bool may) {
  confirmButton->Owner().SetActive(may);
  confirmButtonDesaturated->Owner().SetActive(!may);  // which says what to do
}

void HudVariantsContainerView::Hide() {
  hudVariantDescription->Owner().SetActive(false);
  Owner().SetActive(false);
}

}  // namespace lumora
