#include "modules/shop_view/shop_templates.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "engine/objects/world.h"
#include "ui/asset_bundles/config_asset_bundles.h"

namespace lumora {

const ShopViewTemplateMetadata* ShopTemplates::Find(const List& list, const std::string& id) {
  const auto found = std::ranges::find(list, id, &ShopViewTemplateMetadata::TemplateId);
  return found == list.end() ? nullptr : &*found;
}

void ShopTemplatesInstaller::Describe(Fields& fields) {
  fields("Groups", Templates.Groups);
  fields("SectionTemplates", Templates.SectionTemplates);
  fields("OfferTemplates", Templates.OfferTemplates);
  fields("SpinnerTemplate", Templates.SpinnerTemplate);
}

template <class BundleAsset>
Object* MakeFromBundle(Container& container, const std::string& path, const std::string& kind) {
  if (path.empty()) return nullptr;
  auto& bundles = container.Get<World>()->Use<AssetBundleLoadingUtility>();
  const auto asset =
      bundles.LoadFromConfigAssetBundleSync<BundleAsset>(path, std::string(ShortTypeName<BundleAsset>()));
  if (asset && asset->Template) return &Instantiate(container, *asset->Template);
  ZemblaLogger::LogError("Falling back to built-in template, failed to load " + kind + " bundle: " + path);
  return nullptr;
}
template Object* MakeFromBundle<ShopViewBundleAsset>(Container&, const std::string&, const std::string&);
template Object* MakeFromBundle<OfferViewProviderBundleAsset>(Container&, const std::string&, const std::string&);

}  // namespace lumora
