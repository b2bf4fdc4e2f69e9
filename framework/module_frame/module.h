#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "base/interface.h"
#include "engine/objects/describe.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"

// How a module enters the game. Its installer says what it binds and where, its library lists all that it brings:
//
//   struct LivesProjectInstaller : BaseProjectInstaller {
//     static constexpr int Order = 2;
//     void InstallModuleBindings(Container& module, Container& project) override {
//       LoadFrom(module, "lives_module");
//       InstallConfig<class LivesInstallScriptableObjectCommand>(module, "LivesPopupsConfig");
//       Provide<LivesManager, ILivesManager>(module);
//       Handle(module, &LivesManager::OnLevelFailed);
//     }
//   };
//
//   ModuleLibrary LivesModule() { return Library<LivesProjectInstaller, LivesPopup>("Zembla-Modules-Lives"); }
//
// and game/modules.cpp names that function. bindings.h has the verbs that installers use.
namespace lumora {

class BaseProjectInstaller {
 public:
  static constexpr int Order = 0;  // the lowest is installed first; equal ones in the order of their full names

  virtual ~BaseProjectInstaller() = default;
  // Gives the module a container of its own inside the project's.
  virtual void InstallBindings(Container& project) { InstallModuleBindings(*project.Child(), project); }

 protected:
  // What the module keeps for itself goes into `module`, what others may ask for into `project`.
  virtual void InstallModuleBindings(Container& /*module*/, Container& /*project*/) {}
};

struct ModuleInstaller {
  std::string fullName;
  int order = 0;
  void (*install)(Container& project) = nullptr;

  template <std::derived_from<BaseProjectInstaller> T>
  static ModuleInstaller Of() {
    return {TypeName<T>(), T::Order, [](Container& project) { T().InstallBindings(project); }};
  }
};
template <class... Classes>
std::vector<ModuleInstaller> Installers() {
  return {ModuleInstaller::Of<Classes>()...};
}

// A contract or a class that configuration may name: in the place of the one it puts the other.
struct ServiceClass {
  std::string fullName;
  std::function<std::shared_ptr<Interface>(Container&)> get;
  // False when the container has no binding to change.
  std::function<bool(Container&, const ServiceClass& concrete)> rebind;

  template <std::derived_from<Interface> T>
  static ServiceClass Of() {
    return {TypeName<T>(), [](Container& container) -> std::shared_ptr<Interface> { return container.Get<T>(); },
            [](Container& container, const ServiceClass& concrete) {
              if (!container.Has<T>()) return false;
              container.Rebind<T>().By([get = concrete.get](const Request& request) {
                return std::dynamic_pointer_cast<T>(get(request.from));
              });
              return true;
            }};
  }
};

// A popup as its module knows it. The content check looks for its id in the lists of popups.
struct PopupClass {
  std::string id;
  const ClassInfo* view;
};

// Everything that one part of the game brings along.
struct ModuleLibrary {
  std::string name;  // "Zembla-Modules-Lives"
  std::vector<ModuleInstaller> installers = {};
  std::vector<const ClassInfo*> classes = {};  // what documents and saved files name
  std::vector<PopupClass> popups = {};
  std::vector<void (*)(SignalBus&)> declareSignals = {};
  std::vector<ServiceClass> services = {};

  std::string FullName() const;  // as settings tell which libraries to leave out

  // Files a class by what it is: an installer, a described class (popups among them), a service that configuration may
  // name, or else a signal. An installer without a FullName is named after the library: Zembla.Modules.Lives.ItsClass.
  template <class T>
  void Add();

 private:
  std::string NameWithin(std::string_view className) const;
};
using ModuleLibraries = std::vector<ModuleLibrary>;

template <class... Classes>
ModuleLibrary Library(std::string name) {
  ModuleLibrary library{std::move(name)};
  (library.Add<Classes>(), ...);
  return library;
}

// For lists of modules: calls the function of this name, which therefore needs no header.
#define LUMORA_MODULE(function)      \
  [] {                               \
    extern ModuleLibrary function(); \
    return function();               \
  }()

template <class T>
void ModuleLibrary::Add() {
  if constexpr (std::derived_from<T, BaseProjectInstaller>) {
    installers.push_back(ModuleInstaller::Of<T>());
    if (!detail::Named<T>) installers.back().fullName = NameWithin(ShortTypeName<T>());
  } else if constexpr (std::derived_from<T, Described>) {
    classes.push_back(&ClassInfo::Of<T>());
    if constexpr (requires { static_cast<const char*>(T::PopupId); }) popups.push_back({T::PopupId, classes.back()});
  } else if constexpr (std::derived_from<T, Interface>) {
    services.push_back(ServiceClass::Of<T>());
  } else {
    static_assert(std::is_aggregate_v<T>, "neither an installer, a described class, a service nor a signal");
    declareSignals.push_back([](SignalBus& signals) { signals.Declare<T>(); });
  }
}

}  // namespace lumora
