#include "sdk/content/config/flow_config_getter.h"

#include <string>

#include "sdk/core/sdk_exceptions.h"
#include "sdk/flows/flows_controller.h"

namespace lumora {

std::shared_ptr<QVFlow> FlowConfigGetterController::TryGetFlow(int64_t id) {
  SdkRuntime* sdk = SdkRuntime::Current();
  const FlowsController* flows = sdk ? sdk->Find<FlowsController>() : nullptr;
  const auto flow = flows ? flows->TryGetFlowById(id) : nullptr;
  return flow ? flow->GetApiFlow() : nullptr;
}

std::shared_ptr<QVFlow> FlowConfigGetterController::GetFlow(int64_t id, std::string_view path) {
  if (auto flow = TryGetFlow(id)) return flow;
  throw QVNotFoundValueException("Flow with id \"" + std::to_string(id) + "\"doesn't exists (config path: \"" +
                                 std::string(path) + "\").");
}

}  // namespace lumora
