#pragma once
#include <memory>
#include <stdexcept>
#include <string>

#include "engine/services/container.h"
#include "engine/services/signals.h"

namespace lumora {

// Fires signals that a document or a button names.
class ButtonSignalsFactory {
 public:
  void Inject(Injector& needs) { needs(signalBus); }
  void Fire(const std::string& signal, const Json& fields = Json::Object()) {
    if (!signalBus->FireName(signal, fields)) throw std::out_of_range("Signal with name \"" + signal + "\" not found");
  }

 private:
  std::shared_ptr<SignalBus> signalBus;
};

}  // namespace lumora
