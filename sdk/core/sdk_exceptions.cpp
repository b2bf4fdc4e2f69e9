#include "sdk/core/sdk_exceptions.h"

#include "backend/api/shared.h"

namespace lumora {

GenericFailureException::GenericFailureException(const backend::shared::GenericFailure& failure)
    : runtime_error(failure.Message +
                    ". Code: " + std::string(backend::shared::GenericFailureCodeHelpers::ToString(failure.Code))),
      FailureMessage(failure.Message),
      FailureCode(failure.Code) {}

}  // namespace lumora
