// What the build refuses in the settings, with the line where it stands.
#include <set>

#include "backend/api/ranksmith.h"
#include "backend/api/tallyhold.h"
#include "backend/wire/codec.h"
#include "sdk/core/generic_variable.h"
#include "sdk/core/settings/qv_inventory_item.h"
#include "sdk/core/settings/settings.h"

namespace lumora {
namespace {

void CheckInventoryItems(const Json& list) {
  std::vector<QVInventoryItem> earlier;
  for (const Json& entry : list.Items()) {
    const QVInventoryItem item = QVInventoryItem::FromJson(entry);
    if (item.InitialAmount < 0) entry.At("initialAmount").Fail("an amount below 0");
    for (const char* key : {"PrettyName", "Description", "Icon"}) entry.At("meta").At(key);
    for (const QVInventoryItem& other : earlier)
      if (other.Id == item.Id || other.Name == item.Name) entry.Fail("another item has this id or name");
    earlier.push_back(item);
  }
}

void CheckBundledLadder(const Json& ladder) {
  try {
    backend::FromJson<backend::ranksmith::LadderTemplate>(ladder.Write());
  } catch (const std::exception& error) {
    ladder.Fail(error.what());
  }
}

void CheckBundledPackages(const StoreSettings& store) {
  if (store.BundledPackages.IsNull()) return;
  std::set<Guid> ids;
  for (const Json& entry : store.BundledPackages.Items()) {
    try {
      const auto package = backend::FromJson<backend::tallyhold::MultiStorePackage>(entry.Write());
      if (!ids.insert(package.Id.Id).second) entry.At("id").Fail("this id is taken");
      if (store.BundledPackagesUpdateTime.ToUtc() < package.UpdatedAt.ToUtc())
        entry.At("updatedAt").Fail("later than \"BundledPackagesUpdateTime\": devices would keep their older list");
    } catch (const backend::WireError& error) {
      entry.Fail(error.what());
    }
  }
}

}  // namespace

void General::Settings::Check(const Json& document) {
  const Json& appId = document.At("General").At("AppIdString");
  if (Guid::Parse(appId.Text()).value_or(Guid()).IsEmpty())
    appId.Fail("expected an id like \"0f8fad5b-d9cb-469f-a165-70867728950e\"");
  for (const char* key : {"CryptographySalt", "CryptographyVector"})
    if (const Json& text = document.At("Keys").At(key); text.Text().size() != 16) text.Fail("expected 16 letters");
  if (const Json* endpoints = document.At("General").Find("EndpointsLive"))
    for (const auto& [host, address] : endpoints->Members())
      if (!address.Text().ends_with('/')) address.Fail("an endpoint must end in \"/\"");

  if (const Json* ladders = document.Find("Ladders"))
    for (const Json& ladder : ladders->At("BundledLadders").Items()) CheckBundledLadder(ladder);

  if (!Traits.GetUserTraits().Empty() && Traits.Version == 0)
    document.At("Traits").Fail("declared traits need a \"Version\" other than 0");

  if (const Json* items = document.Find("Items")) CheckInventoryItems(items->At("InventoryItems"));
  CheckBundledPackages(Services.Store);
}

}  // namespace lumora
