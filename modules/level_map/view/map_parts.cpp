#include "modules/level_map/view/map_parts.h"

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

}  // namespace lumora
