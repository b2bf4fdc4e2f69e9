#pragma once
#include <memory>
#include <string>
#include <vector>

#include "framework/contracts/services.h"
#include "framework/module_frame/module.h"

namespace lumora {

// Lets configuration change which class fulfils a contract, without a new build.
class RebindManager : public IRebindManager {
 public:
  void Inject(Injector& needs);

  // Runs the installers of one library again, so that its bindings take over.
  void RebindModule(Container& container, const std::string& module) override;
  void Rebind(Container& container, const BaseRebindConfigEntity& entries) override;
  const ServiceClass* GetOverriding(const std::string& contract) override;

  std::vector<std::string> lastRebindedModules;  // by the last configuration that asked for any

 private:
  const ServiceClass* FindClass(const std::string& fullName) const;

  std::shared_ptr<ModuleLibraries> libraries;
  std::shared_ptr<IRepository<RebindConfigEntity>> rebindConfigRepository;
};

// Gives the class that configuration names for the contract T, else the one that the module bound as its ServiceClass.
template <class T>
class RebindFactory : public IRebindFactory<T> {
 public:
  void Inject(Injector& needs) {
    needs(container);
    needs(expectedType);
    needs(rebindManager);
  }
  std::shared_ptr<T> Create() override {
    const ServiceClass* const overriding = rebindManager->GetOverriding(TypeName<T>());
    return std::dynamic_pointer_cast<T>((overriding ? *overriding : *expectedType).get(*container));
  }

 private:
  std::shared_ptr<Container> container;
  std::shared_ptr<ServiceClass> expectedType;
  std::shared_ptr<IRebindManager> rebindManager;
};

// For the module that owns these contracts: everybody may then ask for an IRebindFactory of one, and gets a new one
// that works in the asker's own container.
template <class... Contracts>
void BindRebindFactories(Container& project) {
  (project.Rebind<IRebindFactory<Contracts>>().template To<RebindFactory<Contracts>>().Inherited(), ...);
}

}  // namespace lumora
