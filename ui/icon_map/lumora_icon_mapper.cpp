#include "ui/icon_map/lumora_icon_mapper.h"

#include "base/log.h"

namespace lumora {

void IconMapScob::InstallBindings(Container& container) { container.Bind<IconMapPairs>().Value(IconPairs); }

std::shared_ptr<Sprite> LumoraIconMapper::GetMappedIcon(const std::string& itemName) {
  if (!iconPairs) {
    log::Warning("icon mapper missing!");
    return nullptr;
  }
  for (const IconMapPair& pair : iconPairs->IconPairs)
    if (pair.id == itemName && pair.sprite) return pair.sprite;
  log::Warning("couldn't find sprite in iconMapper by name :- " + itemName);
  return nullptr;
}

}  // namespace lumora
