#include "sdk/economy/queue/tallyhold_request.h"

#include "backend/rpc/transport_exception.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/queue/tallyhold_exceptions.h"

namespace lumora {
namespace {

// Older versions kept what had arrived until its turn came.
struct OnlyRead : FieldTraits<bool> {
  static bool IsNull(bool) { return true; }
};

}  // namespace

void TallyholdQueueRequestBase::Describe(Fields& fields) {
  fields("unprocessed", unprocessed);
  fields.Converted<OnlyRead>("IsMade", hasArrived);
}

bool TallyholdQueueRequestBase::IsWorthRetrying(const std::exception_ptr& failure) const {
  return FailureAs<backend::TransportException>(failure) || FailureAs<CommonFailureTallyholdException>(failure);
}

}  // namespace lumora
