#pragma once
#include <vector>

#include "engine/geometry/vec3int.h"

namespace lumora {

struct MapModifierElementModel;
struct MapObjectModel;

// When each of some tiles starts, so that a change sweeps across them.
class AnimationPatternFromLeftToRight {
 public:
  static constexpr float ANIMATION_DELAY_SECONDS = 0.02f;  // for each tile that lies farther left

  explicit AnimationPatternFromLeftToRight(const std::vector<Vec3Int>& cells);
  float GetDelay(Vec3Int cell) const;  // 0 in a column of the screen that has no tile

 private:
  std::vector<int> diagonals;  // sorted
};
using IAnimationPattern = AnimationPatternFromLeftToRight;

struct TileAnimationService {
  static IAnimationPattern CalculateAnimationPattern(const std::vector<Vec3Int>& cells) {
    return IAnimationPattern(cells);
  }
  static IAnimationPattern CalculateAnimationPattern(const std::vector<MapModifierElementModel>& elements,
                                                     const MapObjectModel& target);  // flipped as that is
};

}  // namespace lumora
