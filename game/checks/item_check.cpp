/*
 * Compares the two lists in both directions and loads each icon on the way; Fail throws, so the
 * first mistake ends the check.
 */
#include "game/checks/item_check.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/draw/texture.h"

namespace lumora {

void CheckItems(const Json& settings, const Json& backendItems, Assets& assets) {
  const auto isIn = [](const Json& list, const Json& item) {
    return std::ranges::any_of(list.Items(), [&](const Json& other) {
      // An item with the same id but another name does not match.
      return other.At("id") == item.At("id") && other.At("name") == item.At("name");
    });
  };
  const Json& items = settings.At("Items").At("InventoryItems");
  for (const Json& item : items.Items()) {
    if (!isIn(backendItems, item)) item.Fail("backend/items.json has no item of this id and name");
    const Json& icon = item.At("meta").At("Icon");
    if (!assets.Load<Sprite>(icon.Text())) icon.Fail("there is no picture \"" + icon.Text() + '"');
  }
  // An item missing from the settings has no place there, so the whole list is blamed.
  for (const Json& item : backendItems.Items())
    if (!isIn(items, item)) items.Fail('"' + item.At("name").Text() + "\" of backend/items.json is missing");
}

}  // namespace lumora
