#include "framework/rebinder/rebind_manager.h"

#include <algorithm>

#include "base/zembla_logger.h"
#include "framework/module_frame/install_modules.h"

namespace lumora {

void RebindManager::Inject(Injector& needs) {
  needs(libraries);
  needs(rebindConfigRepository);
}

void RebindManager::RebindModule(Container& container, const std::string& module) {
  const auto library = std::ranges::find(*libraries, module, &ModuleLibrary::name);
  if (library == libraries->end()) return ZemblaLogger::LogError("Module with name {0} not found!", {module});
  for (const ModuleInstaller& installer : library->installers) RunInstaller(installer, container);
}

void RebindManager::Rebind(Container& container, const BaseRebindConfigEntity& entries) {
  const auto* const entity = dynamic_cast<const RebindConfigEntity*>(&entries);
  if (!entity) return;
  for (const RebindEntity& entry : entity->RebindConfigs) {
    const ServiceClass* const contract = FindClass(entry.ContractType);
    const ServiceClass* const concrete = FindClass(entry.ConcreteType);
    if (!contract) {
      ZemblaLogger::LogError("RebindManager:: Can't find contract type: " + entry.ContractType);
    } else if (!concrete) {
      ZemblaLogger::LogError("RebindManager:: Can't find concrete type: " + entry.ConcreteType);
    } else if (!contract->rebind(container, *concrete)) {
      ZemblaLogger::LogError("Type {0} not find in container bindings", {entry.ContractType});
    }
  }
}

const ServiceClass* RebindManager::GetOverriding(const std::string& contract) {
  for (const auto& entity : rebindConfigRepository->GetAll())
    for (const RebindEntity& entry : entity->RebindConfigs)
      if (entry.ContractType == contract)
        if (const ServiceClass* const concrete = FindClass(entry.ConcreteType)) return concrete;
  return nullptr;
}

const ServiceClass* RebindManager::FindClass(const std::string& fullName) const {
  for (const ModuleLibrary& library : *libraries)
    for (const ServiceClass& service : library.services)
      if (service.fullName == fullName) return &service;
  return nullptr;
}

}  // namespace lumora
