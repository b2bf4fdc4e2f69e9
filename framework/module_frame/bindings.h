#pragma once
#include <functional>
#include <memory>
#include <string>

#include "framework/commands/command_sequence.h"
#include "framework/commands/install_scriptable_object_command.h"
#include "framework/contracts/assets.h"
#include "framework/module_frame/module.h"

// What most installers say, in a line each; module.h shows them at work. `module` is the container that builds the
// class, and so the one in which it finds what it needs.
namespace lumora {

Container& ProjectOf(Container& module);

// One object of the class, which from now on answers these contracts for everybody.
template <class C, class... Contracts>
void Provide(Container& module) {
  module.Bind<C>().ToSelf().Single();
  (ProjectOf(module).Rebind<Contracts>().template From<C>(module).Single(), ...);
}

// A step of start-up, or of another sequence.
template <class Command, class Sequence = PreloaderCommandSequence>
void AddCommand(Container& module) {
  module.Bind<Command>().ToSelf();
  ProjectOf(module).Bind<ICommand>().From<Command>(module).template Into<Sequence>();
}

// A bundle that some module loads from. Bound in the project's container, for the content check.
struct BundleInUse {
  std::string name;
};

// Whoever asks this container for an assets manager, or opens a popup from it, loads from this bundle.
void LoadFrom(Container& module, const std::string& bundle, const ServiceClass& manager);
template <class Manager = IAssetBundlesAssetsManagerAsync>
void LoadFrom(Container& module, const std::string& bundle) {
  LoadFrom(module, bundle, ServiceClass::Of<Manager>());
}
void LoadFromResources(Container& module);  // or from the built-in resources
std::string BundleOf(Container& module);    // throws when LoadFrom has named none

// A step of start-up that installs a configuration asset, such as a list of popups, from the module's bundle or from
// another. Steps are told apart and sorted by their classes, so it takes the name of one, which needs no definition.
template <class Name>
void InstallConfig(Container& module, const std::string& asset, const std::string& bundle) {
  struct Command : InstallConfigCommand {};
  module.Bind<Command>().By([=](const Request& request) {
    const auto command = request.from.Make<Command>();
    command->SetUp(ShortTypeName<Name>(), asset, bundle);
    return command;
  });
  ProjectOf(module).Bind<ICommand>().From<Command>(module).template Into<PreloaderCommandSequence>();
}
template <class Name>
void InstallConfig(Container& module, const std::string& asset) {
  InstallConfig<Name>(module, asset, BundleOf(module));
}

// Looks through the module's part of the game's own configuration when the content is checked. Each error that it logs
// or throws is a mistake.
struct ConfigCheck {
  std::function<void()> run;
};
template <std::invocable<Container&> F>
void CheckConfig(Container& module, F check) {
  ProjectOf(module).Bind<ConfigCheck>().Value({[&module, check] { check(module); }});
}

// Handles a signal for the rest of the run. The module's container ends first, and with it the handling.
template <class Signal, std::invocable<Container&, const Signal&> F>
void Handle(Container& module, F handler) {
  module.Get<SignalBus>()
      ->template On<Signal>(
          [weak = module.weak_from_this(), handler = std::move(handler)](const Signal& signal) mutable {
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
