#pragma once
#include "base/json.h"

// Where a profile's device-only values stand, told without its classes: a tree in the plain form, with `true` in the
// place of each such value, and null in the gaps of its lists.
namespace lumora::DeviceOnlyPlaces {

Json Find(const Json& ignored, const Json& plainWithoutThem);
// Puts the values in, where `plain` has the objects that hold them.
void Fill(Json& plain, const Json& ignored, const Json& places);
// Moves them out of `plain` into the result, which is null when there were none.
Json Take(Json& plain, const Json& places);

}  // namespace lumora::DeviceOnlyPlaces
