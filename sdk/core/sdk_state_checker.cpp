#include "sdk/core/sdk_state_checker.h"

#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_exceptions.h"

namespace lumora {

SdkRuntime* SdkStateChecker::CheckNotInit(std::string_view setting) {
  SdkRuntime& sdk = SdkRuntime::Required();
  if (!sdk.isInitialized) return &sdk;
  QVDebug::AppFlow.LogError("Can't set \"{0}\" after initialization.", {std::string(setting)});
  return nullptr;
}

SdkRuntime* SdkStateChecker::CheckInitComplete(std::string_view action, const OnFail& onFail) {
  SdkRuntime* sdk = SdkRuntime::Current();
  if (sdk && sdk->isInitialized) return sdk;
  QVDebug::AppFlow.LogError("You trying to {0} before user init.", {std::string(action)});
  SafeCallback::Call(onFail, std::make_exception_ptr(SdkNotInitedException()));
  return nullptr;
}

SdkRuntime* SdkStateChecker::CheckLogInComplete(std::string_view action, const OnFail& onFail) {
  SdkRuntime* sdk = CheckInitComplete(action, onFail);
  if (!sdk || sdk->isLoginCompleted) return sdk;
  QVDebug::AppFlow.LogError("You are trying to {0} before user login.", {std::string(action)});
  SafeCallback::Call(onFail, std::make_exception_ptr(UserNotLoggedInException()));
  return nullptr;
}

}  // namespace lumora
