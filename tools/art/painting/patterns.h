#pragma once
#include "tools/art/painting/solid.h"

namespace lumora::art {

// The colour of a pattern at a point, which is `flat` on the side that it looks to.
Color Patterned(const Color& color, const Pattern& pattern, Vec3 point, Vec2 flat);
// The same with stains and cracks, and with dust where it can lie.
Color Stained(const Color& color, Vec2 flat, bool dusty, Vec2 period);

}  // namespace lumora::art
