#pragma once
#include <string>

#include "framework/config/qv_config_repository.h"
#include "framework/module_frame/bindings.h"

namespace lumora {

// Provides the entity of a node, or those of the groups below it. Whenever content is checked, all of them are read.
template <class T>
void BindNode(Container& container, const std::string& nodePath) {
  container.Rebind<IRepository<T>>().By(FromConfig<T>(nodePath)).Single();
  CheckConfig(container, [](Container& container) { container.Get<IRepository<T>>()->GetFromRoot(); });
}
template <class T>
void BindGroups(Container& container, const std::string& nodePath) {
  container.Rebind<IRepository<T>>().By(FromConfig<T>(nodePath)).Single();
  CheckConfig(container, [](Container& container) { container.Get<IRepository<T>>()->GetAll(); });
}

}  // namespace lumora
