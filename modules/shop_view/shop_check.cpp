/*
 * Goes through the shop's configuration and refuses entries that the shop could not show or sell.
 * CheckShop takes groups, then sections, then offers, because each of the first two steps collects
 * the ids that the next one needs for its parents. Offers are also checked for their price and for
 * room for what they bring. The code after a Refuse counts on it not returning, for instance where
 * it goes on to use the template or the first cost.
 */
#include "modules/shop_view/shop_check.h"

#include <set>

#include "engine/assets/assets.h"
#include "engine/services/container.h"
#include "framework/config/config_check.h"
#include "framework/popups/popup.h"
#include "modules/shop_view/offer_template.h"
#include "modules/shop_view/shop_templates.h"
#include "sdk/content/config/qv_config.h"
#include "sdk/economy/inventory/qv_inventory_items.h"
#include "sdk/economy/store/qv_store.h"
#include "ui/asset_bundles/config_asset_bundles.h"
#include "ui/popups/popup_check.h"

namespace lumora {
namespace {

using Ids = std::set<std::string>;

template <class OwnLook>
std::shared_ptr<Template> FindLook(const QVConfigGroup& list, const QVConfigGroup& entry,
                                   const ShopTemplates::List& templates) {
  const std::string id = entry.GetString("template_id");
  const auto* const builtIn = ShopTemplates::Find(templates, id);
  // The built-in template has to exist even where a bundle replaces it, since
  // OfferProviderViewManager falls back on it when the bundle gives no view.
  if (!builtIn || !builtIn->Template) Refuse(entry, "template_id", "ShopTemplates.json has no template \"" + id + '"');
  const auto path = AssetBundlePathUtility::TryGetFullPathToAssetBundle(list.GetFullPath(""), entry);
  if (!path) return builtIn->Template;
  const auto asset = QVConfig::GetAssetBundleSync(*path)->Load<OwnLook>(ShortTypeName<OwnLook>());
  if (!asset || !asset->Template)
    Refuse(entry, "asset_bundle",
           "the bundle needs a file " + std::string(ShortTypeName<OwnLook>()) + ".json that names its \"Template\"");
  return asset->Template;
}

void CheckParent(const QVConfigGroup& entry, const char* key, const char* what, const Ids& parents) {
  const std::string parent = entry.GetString(key);
  if (!parents.contains(parent)) Refuse(entry, key, std::string("there is no ") + what + " \"" + parent + '"');
}

void AddId(const QVConfigGroup& entry, Ids& ids) {
  // Records the id while checking it, so the set is ready when the children of these entries look
  // for their parents.
  if (!ids.insert(entry.GetString("id")).second) Refuse(entry, "id", "another one has this id");
}

void CheckPrice(const QVConfigGroup& offer, Ids& ids) {
  const QVConfigGroup package = offer.GetNode("soft_currency_package"), items = package.GetNode("items");
  const auto costs = package.GetNode("costs").Groups();
  if (costs.empty()) Refuse(package, "costs", "an offer needs a price; one for money has a first cost of 0");
  if (costs.size() > 1) Refuse(costs[1], "", "the shop shows one cost, and would take both");
  // An amount of 0 with a package, or with neither package nor items, is for money. An amount of 0
  // with items but no package counts as a price in items and fails below at the minimum of 1. An
  // amount of 5 is a price in items in any case.
  const bool isForMoney =
      costs[0].GetInt("amount") == 0 && (offer.TryGetPackageId("Package") || items.Groups().empty());
  if (isForMoney) offer.GetPackageId("Package");
  // The item of the cost is checked for offers for money as well; only the minimum amount is
  // waived for them.
  for (const QVConfigGroup& cost : costs) {
    if (!isForMoney) ExpectAtLeast(1, cost, "amount");
    if (QVInventoryItems::GetItemById(cost.GetItemId("item"))->Name == "Coin")
      Refuse(cost, "item", "coins count for the season, and pay for nothing");
  }
  if (isForMoney) {
    if (!items.Variables().empty())
      Refuse(package, "items", "what the store sells brings the goods of its package alone");
    return;
  }
  // These are the ids of the packages paid in items, and they must differ from one another. Offers
  // for money have returned before and are not compared.
  AddId(package, ids);
  if (items.Groups().empty()) Refuse(package, "items", "it brings nothing");
  for (const QVConfigGroup& item : items.Groups()) {
    item.GetItemId("item");
    ExpectAtLeast(1, item, "amount");
  }
}

void CheckPlaces(const QVConfigGroup& offer, const Template& look) {
  const auto package = offer.TryGetPackage("Package");
  const size_t goods = package ? package->Goods.size() : offer.GetNode("soft_currency_package.items").Groups().size();
  // Four goods in a look with three places are refused here, where LumoraOfferRewards would only
  // log an error and leave one out. A look without that component on its top object passes.
  const auto* const rewards = look.Top().Get<LumoraOfferRewards>();
  if (rewards && goods > rewards->Places()) Refuse(offer, "template_id", "it has too few places for what this brings");
}

}  // namespace

void CheckShop(Container& module) {
  const ShopTemplates& templates = *module.Get<ShopTemplates>();
  const QVConfigGroup shop = QVConfig::GetNode("shop_module_config").value();
  const QVConfigGroup provider = shop.GetNode("offer_providers.persistent_offer_provider");
  const QVConfigGroup groups = shop.GetNode("shops.persistent_shop.groups"), sections = provider.GetNode("sections"),
                      offers = provider.GetNode("offers");
  for (const char* const popup : {"purchase_succeeded_template_id", "purchase_failed_template_id"})
    ExpectPopup<BasePopup>(module, shop, popup);
  Ids groupIds, sectionIds, offerIds;
  CheckEach(groups, [&](const QVConfigGroup& group) {
    AddId(group, groupIds);
    FindLook<ShopViewBundleAsset>(groups, group, templates.Groups);
  });
  CheckEach(sections, [&](const QVConfigGroup& section) {
    AddId(section, sectionIds);
    FindLook<OfferViewProviderBundleAsset>(sections, section, templates.SectionTemplates);
    CheckParent(section, "group_id", "group", groupIds);
  });
  CheckEach(offers, [&](const QVConfigGroup& offer) {
    const auto look = FindLook<OfferViewProviderBundleAsset>(offers, offer, templates.OfferTemplates);
    CheckParent(offer, "section_id", "section", sectionIds);
    CheckPrice(offer, offerIds);
    CheckPlaces(offer, *look);
  });
}

}  // namespace lumora
