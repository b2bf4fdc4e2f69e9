#include "framework/module_frame/bindings.h"

#include <stdexcept>

namespace lumora {

Container& ProjectOf(Container& module) { return *module.Get<Container>("ProjectContainer"); }

void LoadFrom(Container& module, const std::string& bundle, const ServiceClass& manager) {
  module.Bind<ServiceClass>().Value(manager);
  module.Bind<std::string>("asset_bundle").Value(bundle);
  Container& project = ProjectOf(module);
  for (const auto& known : project.All<BundleInUse>())
    if (known->name == bundle) return;
  project.Bind<BundleInUse>().Value({bundle});
}

void LoadFromResources(Container& module) {
  module.Bind<IAssetsManagerAsync>().From<IAssetsManagerAsync>(ProjectOf(module), "Resources").Single();
}

std::string BundleOf(Container& module) {
  if (const auto bundle = module.Find<std::string>("asset_bundle")) return *bundle;
  throw std::logic_error("the module has no bundle yet: LoadFrom comes first");
}

}  // namespace lumora
