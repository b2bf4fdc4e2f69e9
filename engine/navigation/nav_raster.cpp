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

bool NavRaster::IsClear(size_t floor, Vec2 from, Vec2 to) const {
  const Vec2 hair = (to - from).Normalized() * 0.002f, side{-hair.y / 2, hair.x / 2};
  const Vec2 start = (from - corner) / Square + hair, end = (to - corner) / Square - hair;
  return CrossesOnlyFree(floor, start + side, end + side) || CrossesOnlyFree(floor, start - side, end - side);
}

bool NavRaster::CrossesOnlyFree(size_t floor, Vec2 from, Vec2 to) const {
  if (from.y > to.y) std::swap(from, to);
  if (std::min({from.x, to.x, from.y}) < 0 || std::max(from.x, to.x) >= width || to.y >= depth) return false;
  float enters = from.x;
  for (int z = static_cast<int>(from.y); z <= to.y; ++z) {
    const float leaves = z + 1 < to.y ? Lerp(from.x, to.x, (z + 1 - from.y) / (to.y - from.y)) : to.x;
    for (int x = static_cast<int>(std::min(enters, leaves)); x <= std::max(enters, leaves); ++x)
      if (!IsFree(floor, x, z)) return false;
    enters = leaves;
  }
  return true;
}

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
