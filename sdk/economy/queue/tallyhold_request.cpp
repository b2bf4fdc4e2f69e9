#include "sdk/economy/queue/tallyhold_request.h"

#include "backend/rpc/transport_exception.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/queue/tallyhold_exceptions.h"

namespace lumora {

bool TallyholdQueueRequestBase::IsWorthRetrying(const std::exception_ptr& failure) const {
  return FailureAs<backend::TransportException>(failure) || FailureAs<CommonFailureTallyholdException>(failure);
}

}  // namespace lumora
