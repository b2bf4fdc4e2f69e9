/*
 * Checks the shop from the top down, and merges changes into a configuration. CheckShop collects
 * the ids of the groups, which the sections need as parents, then those of the sections, which the
 * offers need; each offer has its template, section and price checked. Refusals come from Fail at
 * the node at fault, or from At when a key is missing.
 */
#include "game/checks/shop_check.h"

#include <algorithm>
#include <set>

#include "base/json_source.h"
#include "modules/shop_view/shop_templates.h"

namespace lumora {
namespace {

using Ids = std::set<std::string>;

void CheckTemplate(const Json& entry, const ShopTemplates::List& templates) {
  const Json& id = entry.At("template_id");
  if (!ShopTemplates::Find(templates, id.Text())) id.Fail("ShopTemplates.json has no template " + Quoted(id.Text()));
}

// The ids of all entries, each with its template and a parent that exists.
Ids CheckEntries(const Json& entries, const ShopTemplates::List& templates, const char* parentKey, const Ids& parents) {
  Ids ids;
  for (const auto& [name, entry] : entries.Members()) {
    CheckTemplate(entry, templates);
    if (!ids.insert(entry.At("id").Text()).second) entry.At("id").Fail("another one has this id");
    if (!parentKey) continue;
    const Json& parent = entry.At(parentKey);
    if (!parents.contains(parent.Text())) parent.Fail("there is no " + Quoted(parent.Text()));
  }
  return ids;
}

// `ids` gathers the packages that are sold for items, across all calls for one shop, so that a
// second one with the same id is refused.
void CheckPrice(const Json& offer, Ids& ids) {
  const Json& package = offer.At("soft_currency_package");
  const Json &costs = package.At("costs"), &items = package.At("items");
  if (costs.Members().empty()) costs.Fail("an offer needs a price; one for money has a first cost of 0");
  for (const auto& [name, cost] : costs.Members())
    if (cost.At("item").At("$item") == Json("Coin")) cost.Fail("coins count for the season, and pay for nothing");
  // The first cost decides: below 1 the offer is for money, needs a "$package" and must list no
  // items of its own. It returns before its id is looked at.
  if (costs.Members()[0].value.At("amount").Int() < 1) {
    // Read only so that a missing key throws.
    offer.At("Package").At("$package");
    if (!items.Members().empty()) items.Fail("what the store sells brings the goods of its package alone");
    return;
  }
  if (!ids.insert(package.At("id").Text()).second) package.At("id").Fail("another offer has this id");
  if (items.Members().empty()) items.Fail("it brings nothing");
  for (const auto& [name, item] : items.Members()) {
    item.At("item").At("$item");
    if (item.At("amount").Int() < 1) item.At("amount").Fail("it brings nothing");
  }
}

}  // namespace

void CheckShop(const Json& config, const ShopTemplates& templates) {
  const Json& provider = config.At("offer_providers").At("persistent_offer_provider");
  const Ids groups = CheckEntries(config.At("shops").At("persistent_shop").At("groups"), templates.Groups, nullptr, {});
  const Ids sections = CheckEntries(provider.At("sections"), templates.SectionTemplates, "group_id", groups);
  Ids ids;
  for (const auto& [name, offer] : provider.At("offers").Members()) {
    CheckTemplate(offer, templates.OfferTemplates);
    const Json& section = offer.At("section_id");
    if (!sections.contains(section.Text())) section.Fail("there is no section " + Quoted(section.Text()));
    CheckPrice(offer, ids);
  }
}

// Merges key by key where both sides are groups; otherwise the change replaces the old value
// whole. A null removes its key, and a key that is not there yet is added as it stands.
Json WithChanges(Json config, const Json& changes) {
  // An object whose first key starts with '$', such as {"$item": "Coin"}, is a value: merged with
  // {"$package": "StarterPack"} it would end up with both keys.
  const auto isGroup = [](const Json& json) {
    return json.IsObject() && (json.Members().empty() || !json.Members()[0].key.starts_with('$'));
  };
  if (!isGroup(config) || !isGroup(changes)) return changes;
  for (const auto& [name, change] : changes.Members()) {
    if (change.IsNull())
      config.Remove(name);
    else if (Json* const known = config.Find(name))
      *known = WithChanges(std::move(*known), change);
    else
      config[name] = change;
  }
  return config;
}

}  // namespace lumora
