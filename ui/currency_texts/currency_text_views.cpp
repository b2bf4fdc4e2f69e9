#include "ui/currency_texts/currency_text_views.h"

#include <algorithm>
#include <numeric>

#include "base/text.h"
#include "engine/assets/content_check.h"
#include "engine/draw/camera.h"
#include "engine/draw/drawing.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {
namespace {

constexpr const char* CompletionEvent = "AnimationCompleted";

std::string Signed(const CurrencyTextEntity& entity, int64_t amount) {
  return (entity.AmountsAdded ? "+" : "-") + std::to_string(amount);
}

}  // namespace

void FloatingText::Describe(Fields& fields) {
  fields("rootObject", rootObject);
  fields("animationCallback", animationCallback);
}

void FloatingText::Inject(Injector& needs) { needs(itemsIconsManager); }

void FloatingText::CheckContent(ContentCheck& check) const {
  if (!rootObject || !animationCallback) return check.Refuse(*this, "a rootObject and an animationCallback are needed");
  check.MustCall(*animationCallback, "OnAnimationEvent");
  check.MustSay(*this, CompletionEvent);
}

void FloatingText::Created() {
  rootObject->SetActive(false);
  Keep(animationCallback->OnAnimationEventFired.On([this](const std::string& name) {
    if (name == CompletionEvent) Complete();
  }));
}

void FloatingText::Show(Callback onComplete) {
  while (IsActive()) Complete();  // whoever hears of it may show another
  onAnimationComplete = std::move(onComplete);
  rootObject->SetActive(true);
}

void FloatingText::Complete() {
  rootObject->SetActive(false);
  Call(std::exchange(onAnimationComplete, {}));
}

void ICurrencyTextView::Describe(Fields& fields) {
  FloatingText::Describe(fields);
  fields("rootCanvas", rootCanvas);
  fields("room", room);
  fields("way", way);
}

void ICurrencyTextView::ShowText(const CurrencyTextEntity& entity, Callback onComplete) {
  Show(std::move(onComplete));
  Fill(entity);
  Place(entity);
}

void ICurrencyTextView::Place(const CurrencyTextEntity& entity) {
  using enum CurrencyTextEntity::Space;
  Object& canvas = rootCanvas->Owner();
  rootCanvas->SetMode(entity.Mode == CameraSpace && UsesCamera() ? CanvasMode::Camera : CanvasMode::Overlay);
  rootObject->SetLocalScale({1, 1, 1});
  if (entity.Mode == ViewSpace) {
    const Vec2 screen = GetWorld().Use<Drawing>().ScreenSize();
    rootObject->SetPosition({entity.Position.x * screen.x, entity.Position.y * screen.y, 0});
  } else if (entity.Mode == WorldSpace) {
    constexpr float unit = 0.01f;
    const float pixelsOnScreen = canvas.LocalScale().x;
    rootCanvas->SetMode(CanvasMode::World);
    canvas.SetLocalScale({unit, unit, unit});
    canvas.SetPosition(Vec3(entity.Position));
    const float size = pixelsOnScreen / (unit * rootCanvas->PixelsPerUnit());  // the same at any zoom
    rootObject->SetLocalScale({size, size, 1});
    rootObject->SetLocalPosition(Vec3(WayIntoSight(entity.Position, pixelsOnScreen) * size));
  }
}

Vec2 ICurrencyTextView::WayIntoSight(Vec2 place, float pixelsPerUnit) const {
  const Camera* const camera = Camera::Main(GetWorld());
  if (!camera) return {};
  const Vec2 screen = GetWorld().Use<Drawing>().ScreenSize() / pixelsPerUnit;
  const Vec2 at = camera->WorldToScreen(Vec3(place)) / pixelsPerUnit;
  const float side = std::min(room.x, screen.x / 2);
  const float free = screen.y - room.y - at.y;
  return {std::clamp(at.x, side, screen.x - side) - at.x, free < 0 ? std::min(free, -way) : 0};
}

void CurrencyTextView::Describe(Fields& fields) {
  ICurrencyTextView::Describe(fields);
  fields("label", label);
}

void CurrencyTextView::Inject(Injector& needs) {
  ICurrencyTextView::Inject(needs);
  needs(itemsInfoManager);
  needs(localization);
}

std::string CurrencyTextView::IconOf(const Guid& item) const {
  const auto information = itemsInfoManager->GetItemById(item);
  return information ? "<sprite name=\"" + information->IconName + "\">" : "";
}

void CurrencyTextView::Fill(const CurrencyTextEntity& entity) {
  const Guid& star = QVInventoryItemsGenerated::Star_Id;
  const bool isStarOnly = std::ranges::all_of(entity.ItemsIds, [&](const Guid& item) { return item == star; });
  if (entity.Amounts.empty()) {
    label->text = isStarOnly ? Compose(localization->GetTranslation("Play levels\nto earn {0}"), {IconOf(star)})
                             : localization->GetTranslation("Explore to find\nthese items!");
  } else if (isStarOnly) {
    label->text =
        Signed(entity, std::accumulate(entity.Amounts.begin(), entity.Amounts.end(), int64_t{0})) + IconOf(star);
  } else {
    label->text.clear();
    for (size_t i = 0; i < std::min(entity.Amounts.size(), entity.ItemsIds.size()); ++i)
      label->text += (i > 0 ? "\n" : "") + Signed(entity, entity.Amounts[i]) + IconOf(entity.ItemsIds[i]);
  }
}

void CalloutTextView::ImageLablePair::Describe(Fields& fields) {
  fields("image", image);
  fields("label", label);
}

void CalloutTextView::Describe(Fields& fields) {
  ICurrencyTextView::Describe(fields);
  fields("rows", rows);
}

void CalloutTextView::Fill(const CurrencyTextEntity& entity) {
  for (size_t i = 0; i < rows.size(); ++i) {
    const bool isUsed = i < std::min(entity.Amounts.size(), entity.ItemsIds.size());
    rows[i].image->SetEnabled(isUsed);
    rows[i].label->SetEnabled(isUsed);
    if (!isUsed) continue;
    rows[i].image->sprite = itemsIconsManager->GetIconSprite(entity.ItemsIds[i]);
    rows[i].label->text = Signed(entity, entity.Amounts[i]);
  }
}

void RewardTextView::Describe(Fields& fields) {
  FloatingText::Describe(fields);
  fields("icon", icon);
  fields("label", label);
}

void RewardTextView::ShowText(const CurrencyTextEntity& entity, Object& parent) {
  icon->sprite = itemsIconsManager->GetIconSprite(entity.ItemsIds.at(0));
  label->text = '+' + std::to_string(entity.Amounts.at(0));
  Owner().SetParent(&parent);
  Owner().SetLocalPosition({});
  Owner().SetLocalScale({1, 1, 1});
  Owner().SetActive(true);
  Show({});
}

}  // namespace lumora
