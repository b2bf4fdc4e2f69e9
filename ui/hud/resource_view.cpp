#include "ui/hud/resource_view.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "base/zembla_logger.h"
#include "engine/assets/content_check.h"
#include "engine/objects/template.h"
#include "engine/objects/world.h"
#include "engine/services/container.h"
#include "engine/widgets/image.h"
#include "engine/widgets/text.h"

namespace lumora {
namespace {

struct ExistingResourceViews : std::vector<HudResourceView*> {
  explicit ExistingResourceViews(World&) {}
};

}  // namespace

std::vector<HudResourceView*> HudResourceView::GetViewsByItemId(World& world, const Guid& item) {
  std::vector<HudResourceView*> views = world.Use<ExistingResourceViews>();
  std::erase_if(views, [&](const HudResourceView* view) { return view->itemId.Guid != item; });
  return views;
}

HudResourceView* HudResourceView::GetViewForFlyoff(World& world, const Guid& item, ResourceFlyoffTarget target) {
  for (HudResourceView* view : GetViewsByItemId(world, item))
    if (view->flyoffTarget == target) return view;
  return nullptr;
}

void HudResourceView::InvokeForEachView(World& world, const std::function<void(HudResourceView&)>& call) {
  for (HudResourceView* view : std::vector<HudResourceView*>(world.Use<ExistingResourceViews>())) call(*view);
}

void HudResourceView::Describe(Fields& fields) {
  fields("OnItemStartFly", OnItemStartFly);
  fields("flyoffTarget", flyoffTarget);
  fields("itemIdSerialized", itemIdSerialized);
  fields("shouldBeInitialized", shouldBeInitialized);
  fields("itemId", itemId);
  fields("resourceViewAnimator", resourceViewAnimator);
  fields("arrivedAnimationTrigger", arrivedAnimationTrigger);
  fields("counterAnimationAnchor", counterAnimationAnchor);
  fields("iconTransform", iconTransform);
  fields("amountText", amountText);
  fields("spriteRenderer", spriteRenderer);
  fields("calloutTemplate", calloutTemplate);
  fields("canvas", canvas);
  fields("amountUpdateStepDuration", amountUpdateStepDuration);
  fields("minAnimateResourceDuration", minAnimateResourceDuration);
  fields("maxAnimateResourceDuration", maxAnimateResourceDuration);
}

void HudResourceView::CheckContent(ContentCheck& check) const {
  if (!iconTransform || (!arrivedAnimationTrigger.empty() && !resourceViewAnimator))
    check.Refuse(*this, "what flies here needs an iconTransform, and the arrivedAnimationTrigger an animator");
}

void HudResourceView::Created() {
  if (itemIdSerialized.empty()) return;
  itemId = ItemId(std::exchange(itemIdSerialized, ""));
  if (itemId.Guid == Guid()) ZemblaLogger::LogError("Could not parse id field!");
}

void HudResourceView::Enabled() {
  if (!shouldBeInitialized) GetWorld().Use<ExistingResourceViews>().push_back(this);
}

void HudResourceView::Disabled() { std::erase(GetWorld().Use<ExistingResourceViews>(), this); }

void HudResourceView::Init(const ItemId& item, std::shared_ptr<Sprite> sprite) {
  itemId = item;
  spriteRenderer->sprite = std::move(sprite);
  if (shouldBeInitialized && IsWorking()) GetWorld().Use<ExistingResourceViews>().push_back(this);
}

void HudResourceView::UpdateAmount(IInventoryManager& inventory) {
  if (!amountText) return;
  const int amount = inventory.AmountOf(itemId.Guid);
  if (!count) return Show(amount);
  count->from = resourceAmount.value_or(0);
  count->to = amount;
}

void HudResourceView::SetAnimatedResourceAmountMode(float seconds) {
  const int shown = resourceAmount.value_or(0);  // a count that already runs goes on from here, and never back
  count = {shown, count ? count->to : shown, GetWorld().clock.now,
           std::clamp(seconds, minAnimateResourceDuration, maxAnimateResourceDuration)};
  OnItemStartFly.Fire(seconds);
}

void HudResourceView::Update() {
  if (!count) return;
  const double passed = GetWorld().clock.now - count->startTime;
  if (passed >= count->seconds) return Show(std::exchange(count, std::nullopt)->to);
  const double step = amountUpdateStepDuration;
  const double share = step > 0 ? std::floor(passed / step) * step / count->seconds : 0;
  Show(count->from + static_cast<int>(share * (count->to - count->from)));
}

void HudResourceView::Show(int amount) {
  if (std::exchange(resourceAmount, amount) != amount && amountText) amountText->text = std::to_string(amount);
}

void HudResourceView::PlayArrivedAnimation() {
  if (!arrivedAnimationTrigger.empty()) resourceViewAnimator->SetTrigger(arrivedAnimationTrigger);
}

void HudResourceView::SetCanvasLayerOverride(const SortingLayer& layer, int order) {
  if (canvas) canvas->SetSorting(layer, order);
}

void HudResourceView::ResetLayerOverride() {
  if (canvas) canvas->overridesSorting = false;
}

void HudResourceView::EnableCanvas(bool on) {
  if (canvas) canvas->SetEnabled(on);
}

void HudRegionRewardTargets::Describe(Fields& fields) {
  fields("regionRewardTemplate", regionRewardTemplate);
  fields("itemsTypeToSpawn", itemsTypeToSpawn);
}

void HudRegionRewardTargets::Inject(Injector& needs) {
  needs(itemsIconsManager);
  needs(itemTypesConfig);
}

const std::vector<ItemId>& HudRegionRewardTargets::ItemsOf(const ItemTypesConfig& config) const {
  const auto type = std::ranges::find(config.TypesWithItems, itemsTypeToSpawn, &ItemTypeWithItems::ItemType);
  if (type != config.TypesWithItems.end()) return type->Items;
  throw std::out_of_range("No items have the type " + std::to_string(itemsTypeToSpawn.Value));
}

void HudRegionRewardTargets::Created() {
  for (const ItemId& item : ItemsOf(*itemTypesConfig))
    GetWorld()
        .Clone(regionRewardTemplate->Top(), &Owner())
        .Get<HudResourceView>()
        ->Init(item, itemsIconsManager->GetIconSprite(item.Guid));
}

}  // namespace lumora
