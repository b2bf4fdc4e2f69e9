#include "sdk/economy/queue/tallyhold_request.h"

#include "backend/rpc/transport_exception.h"
#include "sdk/core/sdk_exceptions.h"
#include "sdk/economy/inventory/inventory_requests.h"
#include "sdk/economy/queue/tallyhold_exceptions.h"

namespace lumora {

// The drop of a bucket takes all that is there.
bool TallyholdQueueRequestBase::MustFollow(const TallyholdQueueRequestBase& earlier, SdkRuntime&) const {
  const auto drops = [](const auto& one, const auto& other) {
    const auto* const drop = dynamic_cast<const DropBucketRequest*>(&one);
    return drop && other.GoesThrough(drop->BucketId.Bucket);
  };
  return drops(earlier, *this) || drops(*this, earlier);
}

bool TallyholdQueueRequestBase::IsWorthRetrying(const std::exception_ptr& failure) const {
  return FailureAs<backend::TransportException>(failure) || FailureAs<CommonFailureTallyholdException>(failure);
}

}  // namespace lumora
