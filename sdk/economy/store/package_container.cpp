/*
 * Names the fields of a package for the saved state, and turns a package into the copy that the
 * game is given. That copy joins the backend's data with the store's localised texts and price.
 */
#include "sdk/economy/store/package_container.h"

#include "sdk/core/json/saved_types.h"

namespace lumora {

// The strings are the names used in saved package lists, so changing one cuts it off from lists
// already saved.
void LocalizedPackage::Describe(Fields& fields) {
  fields("LocalizedTitle", LocalizedTitle);
  fields("LocalizedDescription", LocalizedDescription);
  fields("LocalizedPriceString", LocalizedPriceString);
  fields("LocalizedPriceCents", LocalizedPriceCents);
}

void PackageContainer::Describe(Fields& fields) {
  fields("StoreSpecificId", StoreSpecificId);
  fields("Package", Package);
  fields("LocalizedPackage", LocalizedPackage);
  fields("IsAvailableToPurchase", IsAvailableToPurchase);
}

QVPackage PackageContainer::ToApiPackage() const {
  QVPackage told{.Id = Package.Id.Id,
                 .StoreId = StoreSpecificId,
                 .Name = Package.Name,
                 .AnchorCost = Package.AnchorCost,
                 .AnchorCurrency = Package.AnchorCurrency,
                 .Public = Package.Public,
                 .Disabled = Package.Disabled,
                 .Goods = {Package.Goods.begin(), Package.Goods.end()},
                 .LocalizedInfo = LocalizedPackage};
  for (const auto& rule : Package.Deliveries) {
    // The values go by position. Limit, Multiplier and Offset share one type, so swapping them
    // would still compile.
    told.Deliveries.push_back({rule.Cumulate, rule.Limit, rule.Multiplier, rule.Offset, rule.Schedule,
                               QVGenericInventoryItemAmountPair(rule.Unit)});
  }
  for (const auto& [key, value] : Package.Meta) told.Meta[key] = value;
  return told;
}

}  // namespace lumora
