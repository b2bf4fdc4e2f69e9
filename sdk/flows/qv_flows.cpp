#include "sdk/flows/qv_flows.h"

#include "sdk/core/api_controller.h"

namespace lumora {

std::vector<std::shared_ptr<QVFlow>> QVFlows::GetAvailableFlows() {
  ApiController* const controller = ApiController::AfterInit("get available flows");
  return controller ? controller->flows : std::vector<std::shared_ptr<QVFlow>>();
}

}  // namespace lumora
