#include "puzzle/pieces/bonuses/bonus_views.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/animation/animator.h"
#include "engine/draw/renderers.h"
#include "engine/objects/world.h"
#include "puzzle/pieces/bonuses/lightning_view.h"
#include "puzzle/view/board/template_needs.h"

namespace lumora {

BonusView::~BonusView() = default;

void BonusView::Describe(Fields& fields) {
  fields("animator", animator);
  fields("totalActivateAnimationLength", totalActivateAnimationLength);
}

void BonusView::CheckContent(ContentCheck& check) const {
  TemplateNeeds(check, *this).Children({"Base"}).Of(animator.Get()).Triggers({"activate"});
}

void BonusView::PlayActivateAnimation() {
  static const AnimatorId activate = "activate";
  if (animator) animator->SetTrigger(activate);
  PlayActivateAnimationInternal();
}

// --- rockets

void RocketView::SetOrientation(bool isHorizontal) {
  if (Model) Model->SetLocalEuler({0, 0, isHorizontal ? 90.0f : 0.0f});
}
void RocketView::RotateRocket(bool isHorizontal) {
  if (Model) tween::Rotate(*Model, {0, 0, isHorizontal ? 90.0f : 0.0f}, 0.1).With(Ease::OutBack);
}

void BombPlusRocketView::Describe(Fields& fields) {
  BonusView::Describe(fields);
  fields("delayBeforeRockets", delayBeforeRockets);
  fields("wave1Delay", wave1Delay);
  fields("wave2Delay", wave2Delay);
  fields("horizontalRockets", horizontalRockets);
  fields("verticalRockets", verticalRockets);
}

void BombPlusRocketView::SetWaves(bool horizontal, bool vertical) {
  hasHorizontalWave = horizontal;
  hasVerticalWave = vertical;
}

void BombPlusRocketView::PlayActivateAnimationInternal() {
  Run([this] { return StartActivation(); });
}

namespace {
void SetActive(const std::vector<Ref<Object>>& objects, bool on) {
  for (const Ref<Object>& object : objects)
    if (object) object->SetActive(on);
}
}  // namespace

Routine BombPlusRocketView::StartActivation() {
  if (delayBeforeRockets != 0) co_await Seconds(delayBeforeRockets);
  if (hasHorizontalWave) {
    if (wave1Delay != 0) co_await Seconds(wave1Delay);
    SetActive(horizontalRockets, true);
  }
  if (hasVerticalWave) {
    if (wave2Delay != 0) co_await Seconds(wave2Delay);
    SetActive(verticalRockets, true);
  }
}

void BombPlusRocketView::Disabled() {
  SetActive(horizontalRockets, false);
  SetActive(verticalRockets, false);
}

// --- light bulbs

std::shared_ptr<Sprite> BulbSprites::Of(puzzle::ChipMatching colour) const {
  using enum puzzle::ChipMatching;
  static constexpr puzzle::ChipMatching Colours[] = {Blue, Red, Yellow, Purple, White, Orange, Green, Fruit};
  const auto index = static_cast<size_t>(std::ranges::find(Colours, colour) - std::begin(Colours));
  if (index < sprites.size() && index < std::size(Colours)) return sprites[index];
  ZemblaLogger::LogError("[ColorBombView] Could not find corresponding color");
  return nullptr;
}

namespace {
void Show(puzzle::ChipMatching colour, const Ref<SpriteRenderer>& image, const std::shared_ptr<BulbSprites>& sprites) {
  if (!image || !sprites) return;
  if (auto sprite = sprites->Of(colour)) image->sprite = std::move(sprite);
}
}  // namespace

void BulbView::Describe(Fields& fields) {
  BonusView::Describe(fields);
  fields("boltsAnimationLength", boltsAnimationLength);
  fields("bulbSprites", bulbSprites);
  fields("image", image);
  fields("startBoltsDelay", startBoltsDelay);
}

void BulbView::SetColor(puzzle::ChipMatching matchingType) { Show(matchingType, image, bulbSprites); }

void BulbView::PlayActivateAnimationInternal() {
  Run([this] { return StartBolts(); });
}

Routine BulbView::StartBolts() {
  co_await Seconds(startBoltsDelay);
  if (!behaviourPool) co_return;
  for (const auto& [place, piece] : boltTargets) {
    if (piece && piece->HasBurst()) continue;
    auto* bolt = behaviourPool->GetFromPool<SimpleLightningView>(SimpleLightningView::POOL_KEY);
    if (!bolt) continue;
    bolt->Init(Owner().Position().XY(), place.XY());
    // The bolt goes back by itself, whatever has become of the bulb by then.
    GetWorld()
        .Use<Tweens>()
        .Call(boltsAnimationLength, [bolt, from = behaviourPool] { from->PushToPool(bolt); })
        .LivesWith(*bolt);
  }
}

void BulbPlusBulbView::Describe(Fields& fields) {
  BonusView::Describe(fields);
  fields("bulbSprites", bulbSprites);
  fields("image1", image1);
  fields("image2", image2);
}

void BulbPlusBulbView::SetColor(puzzle::ChipMatching matchingType1, puzzle::ChipMatching matchingType2) {
  Show(matchingType1, image1, bulbSprites);
  Show(matchingType2, image2, bulbSprites);
}

}  // namespace lumora
