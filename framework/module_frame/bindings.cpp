#include "framework/module_frame/bindings.h"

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

}  // namespace lumora
