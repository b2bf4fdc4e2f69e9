#include "modules/level_map/view/map_parts.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/assets/content_check.h"
#include "engine/draw/camera.h"
#include "engine/objects/world.h"

namespace lumora {

void LazyTemplate::Describe(Fields& fields) {
  fields("path", path);
  fields("reach", reach);
}

void LazyTemplate::Created() {
  if (reach <= 0) Bring();
}

void LazyTemplate::LateUpdate() {
  const Camera* const camera = Camera::Main(GetWorld());
  if (!camera || (camera->Owner().Position() - Owner().Position()).XY().Length() < reach) Bring();
}

void LazyTemplate::Bring() {
  SetEnabled(false);
  if (const auto found = GetWorld().Use<Assets>().Load<Template>(path)) Instantiate(*container, *found, &Owner());
}

void LazyTemplate::CheckContent(ContentCheck& check) const {
  if (!GetWorld().Use<Assets>().Resources().Has(path)) check.Refuse(*this, "there is no template \"" + path + '"');
}

void IslandsInView::LateUpdate() {
  if (Owner().Position() == place) return;
  std::optional<Vec2> low, high;
  for (const LazyTemplate* island : GetWorld().All<LazyTemplate>()) {
    const Vec2 middle = island->Owner().Position().XY();
    if (!low || middle.y < low->y) low = middle;
    if (!high || middle.y > high->y) high = middle;
  }
  if (!low) return;
  const Vec3 wanted = Owner().Position();
  place = Vec3{low->x, std::clamp(wanted.y, low->y, high->y), wanted.z};
  Owner().SetPosition(*place);
}

}  // namespace lumora
