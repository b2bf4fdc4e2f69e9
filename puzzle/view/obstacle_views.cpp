#include "puzzle/view/obstacle_views.h"

#include "base/zembla_logger.h"

namespace lumora {

// --- tiers

void BaseTier::Describe(Fields& fields) {
  AnimatedView::Describe(fields);
  fields("press", press);
  fields("tier", currnetTier);
}

// --- obstacles

void BaseObstacleChipView::Begin(BehaviourPool& from, int strength) {
  pool = from;
  if (strength > TierCount) {
    ZemblaLogger::LogError("Component strength " + std::to_string(strength - 1) +
                           " is greater than max RockView tier levels amount " + std::to_string(TierCount - 1));
  }
  currentTier = std::clamp(strength, 1, TierCount) - 1;
}

void BaseObstacleChipView::Add(int tier, BaseTier* view) {
  obstacles[tier] = view;
  if (!view) return;
  view->Owner().SetParent(&Owner());
  view->Owner().SetLocalPosition({});
}

void BaseObstacleChipView::SetVisible(bool isVisible) {
  for (int i = 0; i < TierCount; ++i)
    if (obstacles[i]) obstacles[i]->Owner().SetActive(isVisible && i == currentTier);
}

void BaseObstacleChipView::PlayExplode(int strength) {
  SetVisible(true);
  if (const Ref<BaseTier> hit = obstacles[currentTier]) {
    hit->PlayExplodeObstacle();
    Run([=, this] { return DisableAfter(hit, BreakingTime); });
  }
  if (strength < 1) {
    Run([this] { return PushToPool(); });
    return;
  }
  currentTier = std::min(strength, TierCount) - 1;
  if (obstacles[currentTier]) obstacles[currentTier]->Owner().SetActive(true);
}

Routine BaseObstacleChipView::DisableAfter(Ref<BaseTier> tier, float time) {
  co_await Seconds(time);
  if (tier) tier->Owner().SetActive(false);
}

Routine BaseObstacleChipView::PushToPool() {
  co_await Seconds(BreakingTime);
  PlayDestroy();
}

void BaseObstacleChipView::PlayPressObstacle() {
  const auto isShown = [](const Ref<BaseTier>& tier) { return tier && tier->Owner().IsActiveSelf(); };
  if (std::ranges::count_if(obstacles, isShown) > 1) return;  // a hit is still being shown
  if (obstacles[currentTier]) obstacles[currentTier]->PlayPressObstacle();
}

void BaseObstacleChipView::PlayDestroy() {
  for (Ref<BaseTier>& tier : obstacles)
    if (tier) pool->PushToPool(std::exchange(tier, nullptr).Get());
}

}  // namespace lumora
