#include "modules/level_map/view/map_parts.h"

#include "engine/assets/assets.h"
#include "engine/assets/content_check.h"
#include "engine/objects/world.h"

namespace lumora {

void LazyTemplate::Created() {
  if (const auto found = GetWorld().Use<Assets>().Load<Template>(path)) Instantiate(*container, *found, &Owner());
}

void LazyTemplate::CheckContent(ContentCheck& check) const {
  if (!GetWorld().Use<Assets>().Resources().Has(path)) check.Refuse(*this, "there is no template \"" + path + '"');
}

}  // namespace lumora
