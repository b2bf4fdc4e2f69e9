/*
 * Makes each tile wait for those with a smaller x - y, so the tiles of one diagonal start
 * together.
 */
#include "story/map/objects/views/tile_animation.h"

#include <algorithm>

#include "story/map/objects/object_models.h"

namespace lumora {

AnimationPatternFromLeftToRight::AnimationPatternFromLeftToRight(const std::vector<Vec3Int>& cells) {
  for (const Vec3Int cell : cells) diagonals.push_back(cell.x - cell.y);
  std::ranges::sort(diagonals);
}

float AnimationPatternFromLeftToRight::GetDelay(Vec3Int cell) const {
  const auto same = std::ranges::equal_range(diagonals, cell.x - cell.y);
  // With sorted differences 0, 1, 1 and 2 the delays are 0, 0.02, 0.02 and 0.06 s, as equal tiles
  // share the place of their first.
  return same.empty() ? 0 : static_cast<float>(same.begin() - diagonals.begin()) * ANIMATION_DELAY_SECONDS;
}

IAnimationPattern TileAnimationService::CalculateAnimationPattern(const std::vector<MapModifierElementModel>& elements,
                                                                  const MapObjectModel& target) {
  std::vector<Vec3Int> cells;
  // Flipped first, so that the sweep follows the tiles as they will lie.
  for (const MapModifierElementModel& element : elements) cells.push_back(element.GetElementPosition(target.flip));
  return IAnimationPattern(cells);
}

}  // namespace lumora
