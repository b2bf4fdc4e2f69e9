#include "sdk/flows/flow_config_getter.h"

#include <string>

#include "sdk/core/sdk_exceptions.h"

namespace lumora {

std::shared_ptr<QVFlow> FlowConfigGetterController::TryGetFlow(int64_t) { return nullptr; }  // none is loaded yet

std::shared_ptr<QVFlow> FlowConfigGetterController::GetFlow(int64_t id, std::string_view path) {
  if (auto flow = TryGetFlow(id)) return flow;
  throw QVNotFoundValueException("Flow with id \"" + std::to_string(id) + "\"doesn't exists (config path: \"" +
                                 std::string(path) + "\").");
}

}  // namespace lumora
