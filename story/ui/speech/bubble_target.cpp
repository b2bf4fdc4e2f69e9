/*
 * Works out where a bubble should stand for a person: at the anchor plus an offset, where it
 * opened, or trailing behind through a filter. SetupTarget has to come first, as it sets the
 * placement and the starting point and empties the history. Places are reckoned in the world and
 * become pixels last, in OnScreen.
 */
#include "story/ui/speech/bubble_target.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/zembla_logger.h"
#include "engine/draw/camera.h"

namespace lumora {

void BubbleTarget::Describe(Fields& fields) { fields("bubbleTransform", bubbleTransform); }

void BubbleTarget::SetTargetTransform(Object* anchor) {
  if (!anchor) ZemblaLogger::LogError("BubbleTarget.SetTargetTransform :: targetTransform is null");
  bubbleTransform = anchor;
}

void BubbleTarget::SetupTarget(const BubblePlacement& given) {
  placement = given;
  // Wanted reads the placement, so that is stored first.
  startWorldPosition = Wanted();
  positionHistory.clear();
}

Vec3 BubbleTarget::Anchor() const {
  if (bubbleTransform) return bubbleTransform->Position();
  ZemblaLogger::LogError("BubbleTarget :: bubble target is nullTarget active: {0}. IsApplicationQuitting: {1}",
                         {IsAlive() ? "True" : "False", isApplicationQuit ? "True" : "False"});
  return Owner().Position();
}

Vec3 BubbleTarget::Wanted() const { return Anchor() + Vec3{placement.Offset.x, placement.Offset.y, 0}; }

Vec2 BubbleTarget::OnScreen(Vec3 point) const {
  const Camera* camera = Camera::Main(GetWorld());
  return camera ? camera->WorldToScreen(point) : Vec2{};
}

Vec2 BubbleTarget::GetTargetScreenPosition() {
  if (placement.MovementType == BubbleMovementType::Stand) return OnScreen(startWorldPosition);
  return OnScreen(placement.MovementType == BubbleMovementType::Follow ? Wanted() : Smoothed(Wanted()));
}

// As this point lies slightly below and left of the anchor, a bubble right on the anchor counts as
// above and to the right of it.
Vec2 BubbleTarget::GetRealTargetScreenPosition() { return OnScreen(Anchor() - Vec3{0.1f, 0.1f, 0}); }

Vec3 BubbleTarget::Smoothed(Vec3 now) {
  if (positionHistory.empty()) positionHistory.push_back(now);
  const float count = static_cast<float>(positionHistory.size());
  const Vec3 sum = std::accumulate(positionHistory.begin(), positionHistory.end(), Vec3{}), average = sum / count;
  const float gone = std::hypot(now.x - startWorldPosition.x, now.y - startWorldPosition.y);
  // With a DistanceFactor of 0 or less the power is 1 and FilterFactor alone counts.
  const float weight =
      std::clamp(placement.FilterFactor * std::pow(2 * gone + 1, std::max(0.f, placement.DistanceFactor)), 0.f, 4.f);
  // This equals average + (now - average) * weight / (count + 1): with three places and a weight
  // of 0.5, an eighth of the way.
  const Vec3 result = (sum + average + (now - average) * weight) / (count + 1);
  // The smoothed place is kept, not the wanted one, so the filter feeds on its own results.
  positionHistory.push_back(result);
  while (std::ssize(positionHistory) > std::max(placement.FilterSize, 0)) positionHistory.pop_front();
  return result;
}

}  // namespace lumora
