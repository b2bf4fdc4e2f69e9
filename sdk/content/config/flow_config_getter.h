#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <utility>

#include "sdk/core/base_controller.h"

namespace lumora {

class QVFlow;

// Finds the flow that a value of the configuration names. Flows stand above this wing: who builds them tells it how.
struct FlowConfigGetterController final : BaseController {
  using Find = std::function<std::shared_ptr<QVFlow>(int64_t id)>;  // answers null for an unknown id

  FlowConfigGetterController(SdkRuntime& sdk, Find find) : BaseController(sdk), find(std::move(find)) {}
  const Find find;
};

}  // namespace lumora
