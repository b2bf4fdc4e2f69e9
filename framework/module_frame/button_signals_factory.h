#pragma once
#include <any>
#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "engine/services/container.h"
#include "engine/services/signals.h"

namespace lumora {

// Makes a signal by the short name of its class, with values for its first fields. Unused in this game:
//
//   signalBus->Fire(factory->Create("StartChoiceSignal", {"sofa"}));
class ButtonSignalsFactory {
 public:
  void Inject(Injector& needs) { needs(signalBus); }
  AnySignal Create(const std::string& name, const std::vector<std::any>& values = {}) const {
    std::optional<AnySignal> signal = signalBus->Create(name);
    if (!signal) throw std::out_of_range("Signal with name \"" + name + "\" not found");
    signal->Fill(values);
    return std::move(*signal);
  }

 private:
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
