#pragma once
#include <string_view>

#include "sdk/core/sdk_runtime.h"

namespace lumora {

// The guards of all facades. Each answers with the current SDK, or logs an error, fails the callback and answers null.
struct SdkStateChecker {
  static SdkRuntime* CheckNotInit(std::string_view setting);
  static SdkRuntime* CheckInitComplete(std::string_view action, const OnFail& onFail = {});
  static SdkRuntime* CheckLogInComplete(std::string_view action, const OnFail& onFail = {});
};

// How a facade reaches its controller:
//
//   if (auto* time = AfterInit<TimeController>("get server time", onFail)) time->GetServerTime(...);
template <class Controller>
Controller* AfterInit(std::string_view action, const OnFail& onFail = {}) {
  SdkRuntime* sdk = SdkStateChecker::CheckInitComplete(action, onFail);
  return sdk ? &sdk->Get<Controller>() : nullptr;
}
template <class Controller>
Controller* AfterLogin(std::string_view action, const OnFail& onFail = {}) {
  SdkRuntime* sdk = SdkStateChecker::CheckLogInComplete(action, onFail);
  return sdk ? &sdk->Get<Controller>() : nullptr;
}

}  // namespace lumora
