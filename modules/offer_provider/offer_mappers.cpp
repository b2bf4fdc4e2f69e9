/*
 * Turns nodes of the shop's configuration into the offers and sections that the shop works with.
 * Required values are read with calls that fail when one is missing; a payment package and an
 * asset bundle may be absent and then become an empty id or path.
 */
#include "modules/offer_provider/offer_mappers.h"

#include "sdk/economy/inventory/qv_inventory_items.h"
#include "ui/asset_bundles/config_asset_bundles.h"

namespace lumora {
namespace {

std::vector<SoftCurrencyItemAndAmountEntity> ReadAmounts(const QVConfigGroup& list) {
  std::vector<SoftCurrencyItemAndAmountEntity> amounts;
  for (const QVConfigGroup& entry : list.Groups())
    amounts.push_back({QVInventoryItems::GetItemById(entry.GetItemId("item")), entry.GetInt("amount")});
  return amounts;
}

}  // namespace

Offer OfferConfigEntityMapper::Map(const QVConfigGroup& model) {
  const auto offer = std::make_shared<OfferConfigEntity>();
  offer->SectionId = model.GetString("section_id");
  offer->SortPriority = model.GetInt("sort_priority");
  offer->TemplateId = model.GetString("template_id");
  offer->TitleLocalizationKey = model.GetString("title_localization_key");

  const QVConfigGroup package = model.GetNode("soft_currency_package");
  offer->SoftCurrencyPackage = std::make_shared<SoftCurrencyPackageEntity>(SoftCurrencyPackageEntity{
      package.GetString("id"), ReadAmounts(package.GetNode("costs")), ReadAmounts(package.GetNode("items"))});
  const auto& costs = offer->SoftCurrencyPackage->Costs;
  // The payment package is read only when the first cost is below 1. An offer for 5 crystals keeps
  // an empty id even if its node has a "Package", and so does one without costs, which the first
  // test keeps from being indexed.
  if (!costs.empty() && costs[0].Amount < 1)
    offer->TallyholdPackageId = model.TryGetPackageId("Package").value_or(Guid());

  offer->AssetBundleConfigPath = AssetBundlePathUtility::TryGetFullPathToAssetBundle(OffersNode, model).value_or("");
  return offer;
}

std::shared_ptr<SectionConfigEntity> SectionConfigEntityMapper::Map(const QVConfigGroup& model) {
  return std::make_shared<SectionConfigEntity>(SectionConfigEntity{
      .Id = model.GetString("id"),
      .TemplateId = model.GetString("template_id"),
      .AssetBundleConfigPath = AssetBundlePathUtility::TryGetFullPathToAssetBundle(SectionsNode, model).value_or(""),
      .GroupId = model.GetString("group_id"),
      .SortPriority = model.GetInt("sort_priority")});
}

}  // namespace lumora
