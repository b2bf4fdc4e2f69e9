/*
 * Turns the SDK's item definitions into the game's own records with texts and icons, and answers
 * lookups by id or name. The list is built on the first request that finds items and is then
 * reused, so later lookups load no icon again.
 */
#include "modules/inventory/item_catalogue.h"

#include <algorithm>

#include "engine/assets/assets.h"
#include "engine/draw/texture.h"
#include "engine/objects/world.h"
#include "sdk/economy/inventory/qv_inventory_items.h"

namespace lumora {

void ItemCatalogue::Inject(Injector& needs) { needs(world); }

const std::vector<ItemInformation>& ItemCatalogue::GetItems() {
  if (!items.empty()) return items;  // who asks before the SDK is ready must not leave it empty for good
  for (const auto& item : QVInventoryItems::GetAllAvailableItems()) {
    // A missing key gives an empty text, so readers of the display name need a fallback.
    const auto meta = [&](const char* key) { return item->Meta.Contains(key) ? *item->Meta.Find(key) : ""; };
    const std::string icon = meta(ICON__META_KEY);
    items.push_back({.Id = item->Id,
                     .Name = item->Name,
                     .NameForDisplay = meta(REWARD_NAME_META_KEY),
                     .Description = meta(DESCRIPTION_META_KEY),
                     .InitialAmount = item->InitialAmount,
                     .IconName = icon,
                     .Meta = item->Meta,
                     .Icon = icon.empty() ? nullptr : world->Use<Assets>().Load<Sprite>(icon)});
  }
  return items;
}

std::optional<ItemInformation> ItemCatalogue::GetItemById(const Guid& id) {
  // GetItems returns the member itself, which is why the result can be compared with items.end().
  const auto found = std::ranges::find(GetItems(), id, &ItemInformation::Id);
  return found == items.end() ? std::nullopt : std::optional(*found);
}

std::optional<ItemInformation> ItemCatalogue::GetItemByName(const std::string& name) {
  // Called only to fill the member before the reverse iterators are taken from it.
  GetItems();
  const auto found = std::ranges::find(items.rbegin(), items.rend(), name, &ItemInformation::Name);
  return found == items.rend() ? std::nullopt : std::optional(*found);
}

std::shared_ptr<Sprite> ItemCatalogue::GetIconSprite(const Guid& id) {
  const auto item = GetItemById(id);
  return item ? item->Icon : nullptr;
}

}  // namespace lumora
