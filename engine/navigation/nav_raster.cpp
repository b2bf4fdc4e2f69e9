#include "engine/navigation/nav_raster.h"

#include <algorithm>
#include <stdexcept>

namespace lumora {

static constexpr float NavSlack = 0.01f;  // what differs by less is the same

NavRaster::NavRaster(const NavPlan& plan) {
  if (plan.grounds.empty()) return;
  Rect all;
  for (const NavPlan::Box& ground : plan.grounds) {
    const Rect area = Rect::Between({ground.low.x, ground.low.z}, {ground.high.x, ground.high.z});
    all = heights.empty() ? area : all.With(area);
    const auto isSame = [&](float height) { return std::abs(height - ground.low.y) < NavSlack; };
    if (std::ranges::none_of(heights, isSame)) heights.push_back(ground.low.y);
  }
  std::ranges::sort(heights);
  all = all.Grown(1);  // links may end on the very edge
  if (!(all.width < 1000 && all.height < 1000 && heights.size() < 32))
    throw std::runtime_error("the ground is too large for a navigation mesh");

  corner = {std::floor(all.x), std::floor(all.y)};
  width = static_cast<int>((all.Max().x - corner.x) / Square);
  depth = static_cast<int>((all.Max().y - corner.y) / Square);
  free.resize(heights.size() * width * depth);
  for (const NavPlan::Box& ground : plan.grounds) Mark(ground, true);
  for (const NavPlan::Box& obstacle : plan.obstacles) Mark(obstacle, false);
}

bool NavRaster::HasFreeGround() const { return std::ranges::find(free, 1) != free.end(); }

// Every square that the box reaches into.
void NavRaster::Mark(const NavPlan::Box& box, bool isFree) {
  const Vec2 low = Vec2{box.low.x + NavSlack, box.low.z + NavSlack} - corner;
  const Vec2 high = Vec2{box.high.x - NavSlack, box.high.z - NavSlack} - corner;
  if (!(low.x < high.x && low.y < high.y)) return;
  const auto within = [](float squares, int count) { return static_cast<int>(std::clamp<float>(squares, 0, count)); };
  const int left = within(std::floor(low.x / Square), width), right = within(std::ceil(high.x / Square), width);
  const int near = within(std::floor(low.y / Square), depth), far = within(std::ceil(high.y / Square), depth);
  for (size_t floor = 0; floor < heights.size(); ++floor) {
    if (heights[floor] < box.low.y - NavSlack || heights[floor] > box.high.y + NavSlack) continue;
    for (int z = near; z < far; ++z)
      std::fill_n(free.begin() + (floor * depth + z) * width + left, right - left, isFree);
  }
}

}  // namespace lumora
