#pragma once
#include <cstdint>
#include <memory>
#include <string_view>

namespace lumora {

class QVFlow;

// Finds the flow that a value of the configuration names, among those of the current SDK. `flows`, which stands above
// this wing, has the .cpp file.
struct FlowConfigGetterController {
  static std::shared_ptr<QVFlow> TryGetFlow(int64_t id);                      // or null
  static std::shared_ptr<QVFlow> GetFlow(int64_t id, std::string_view path);  // or throws QVNotFoundValueException
};

}  // namespace lumora
