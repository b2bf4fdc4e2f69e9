#include "sdk/core/sdk_exceptions.h"

#include "backend/api/shared.h"
#include "backend/rpc/transport_exception.h"

namespace lumora {

GenericFailureException::GenericFailureException(const backend::shared::GenericFailure& failure)
    : runtime_error(failure.Message +
                    ". Code: " + std::string(backend::shared::GenericFailureCodeHelpers::ToString(failure.Code))),
      FailureMessage(failure.Message),
      FailureCode(failure.Code) {}

bool WasRefused(const std::exception_ptr& failure) {
  if (FailureAs<GenericFailureException>(failure)) return true;
  if (const auto* const broken = FailureAs<backend::BadConnectionException>(failure)) return !broken->WasSent;
  constexpr int Unauthorized = 401, Forbidden = 403, TooManyRequests = 429, Unavailable = 503;
  const auto* const transport = FailureAs<backend::TransportException>(failure);
  const int code = transport ? transport->ResponseCode.value_or(0) : 0;
  return code == Unauthorized || code == Forbidden || code == TooManyRequests || code == Unavailable;
}

}  // namespace lumora
