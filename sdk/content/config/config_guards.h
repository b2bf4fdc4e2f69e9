#pragma once
#include <string_view>

#include "sdk/core/runtime/safe_callback.h"
#include "sdk/core/sdk_exceptions.h"

// What the facades of values and of files say before the SDK is initialised.
namespace lumora {

inline constexpr std::string_view GetConfigData = "get config data";

inline OnFail AsInitCheckFailure(const OnFail& onFail) {
  return [onFail](std::exception_ptr) {
    if (onFail) onFail(std::make_exception_ptr(SdkNotInitedException("SdkState init check wasn't complete!")));
  };
}

}  // namespace lumora
