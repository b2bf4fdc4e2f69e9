#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/objects/template.h"
#include "framework/module_frame/modules_settings.h"

namespace lumora {

// The views that the game brings along for the shop's groups, sections and offers, by the ids that the configuration
// names.
struct ShopViewTemplateMetadata {
  std::string TemplateId;
  std::shared_ptr<lumora::Template> Template;
  void Describe(Fields& fields) {
    fields("TemplateId", TemplateId);
    fields("Template", Template);
  }
};
struct ShopTemplates {
  using List = std::vector<ShopViewTemplateMetadata>;
  List Groups, SectionTemplates, OfferTemplates;
  std::shared_ptr<Template> SpinnerTemplate;  // shown while a purchase runs

  static const ShopViewTemplateMetadata* Find(const List& list, const std::string& id);  // null for none
};
struct ShopTemplatesInstaller final : BaseScriptableObjectInstaller {
  ShopTemplates Templates;
  void Describe(Fields& fields) override;
  void InstallBindings(Container& project) override { project.Rebind<ShopTemplates>().Value(Templates); }
};

// What a bundle of the configuration holds under the name of this class, to give a group, or a section or offer, its
// own look.
struct ShopViewBundleAsset : Asset {
  std::shared_ptr<lumora::Template> Template;
  void Describe(Fields& fields) override { fields("Template", Template); }
};
struct OfferViewProviderBundleAsset : Asset {
  std::shared_ptr<lumora::Template> Template;
  void Describe(Fields& fields) override { fields("Template", Template); }
};

// The view out of such a bundle. Null without a path, and when it cannot be had; `kind` tells the log of what.
template <class BundleAsset>
Object* MakeFromBundle(Container& container, const std::string& path, const std::string& kind);
extern template Object* MakeFromBundle<ShopViewBundleAsset>(Container&, const std::string&, const std::string&);
extern template Object* MakeFromBundle<OfferViewProviderBundleAsset>(Container&, const std::string&,
                                                                     const std::string&);

}  // namespace lumora
