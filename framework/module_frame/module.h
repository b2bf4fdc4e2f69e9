#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "base/interface.h"
#include "engine/services/container.h"
#include "engine/services/signals.h"

// How a module enters the game. Its installer says what it binds and where:
//
//   struct LivesProjectInstaller : BaseProjectInstaller {
//     static constexpr NameOf<LivesProjectInstaller> FullName = "Zembla.Modules.Lives.LivesProjectInstaller";
//     static constexpr int Order = 2;
//     void InstallModuleBindings(Container& module, Container& project) override {
//       module.Bind<LivesManager>().ToSelf().Single();
//       project.Rebind<ILivesManager>().From<LivesManager>(module).Single();
//       project.Bind<ICommand>().To<LoadLivesConfigCommand>().Into<PreloaderCommandSequence>();
//       Handle(module, &LivesManager::OnLevelFailed);
//     }
//   };
//
// and its library lists it: ModuleLibrary{"Zembla-Modules-Lives", Installers<LivesProjectInstaller>()}.
namespace lumora {

class ClassTable;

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
  std::function<void(Container& project)> install;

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

// Everything that one part of the game brings along. A library returns its own from one function, and the program lists
// them all.
struct ModuleLibrary {
  std::string name;  // "Zembla-Modules-Lives"
  std::vector<ModuleInstaller> installers;
  std::function<void(SignalBus&)> declareSignals = {};
  std::function<void(ClassTable&)> addClasses = {};  // what documents and saved files name
  std::vector<ServiceClass> services = {};

  std::string FullName() const;  // as settings tell which libraries to leave out
};
using ModuleLibraries = std::vector<ModuleLibrary>;

// Handles a signal for the rest of the run. The module's container ends first, and with it the handling.
template <class Signal>
void Handle(Container& module, std::function<void(Container& module, const Signal&)> handler) {
  module.Get<SignalBus>()
      ->template On<Signal>([weak = module.weak_from_this(), handler = std::move(handler)](const Signal& signal) {
        if (const auto module = weak.lock()) handler(*module, signal);
      })
      .Forever();
}
// Asks the module for the object each time.
template <class C, class Signal>
void Handle(Container& module, void (C::*handler)(const Signal&)) {
  Handle<Signal>(module, [handler](Container& module, const Signal& signal) { ((*module.Get<C>()).*handler)(signal); });
}

}  // namespace lumora
