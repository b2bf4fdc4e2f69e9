#pragma once
#include "framework/contracts/callbacks.h"
#include "sdk/core/runtime/safe_callback.h"
#include "sdk/core/sdk_exceptions.h"

namespace lumora {

// What the SDK tells of a failure, for those who listen through a contract.
inline OnFail Telling(OnFailure failure) {
  return [failure = std::move(failure)](std::exception_ptr error) { Call(failure, *FailureAs<std::exception>(error)); };
}

}  // namespace lumora
