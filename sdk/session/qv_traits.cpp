/*
 * Passes reads and writes of traits on to the controller's store; without a controller a read
 * finds nothing and a write is dropped.
 */
#include "sdk/session/qv_traits.h"

#include "sdk/core/api_controller.h"

namespace lumora {

const Json* QVTraits::Find(std::string_view name) {
  ApiController* const controller = ApiController::AfterInit("get a trait");
  return controller ? controller->traits.Find(name) : nullptr;
}

void QVTraits::Set(std::string_view name, Json value) {
  if (ApiController* const controller = ApiController::AfterInit("set a trait"))
    controller->traits[std::string(name)] = std::move(value);
}

}  // namespace lumora
