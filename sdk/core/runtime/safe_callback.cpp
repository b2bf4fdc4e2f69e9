#include "sdk/core/runtime/safe_callback.h"

#include "base/log.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

void SafeCallback::LogError(const std::exception& error) {
  QVDebug::AppFlow.LogError("An error occured in callback: \"{0}\"\nStack trace:\n{1}",
                            {error.what(), log::StackTrace()});
}

void SafeCallbackAfterInit::Deliver(std::function<void()> call) {
  SdkRuntime& sdk = SdkRuntime::Required();
  if (!sdk.dispatcher.IsMainThread()) return sdk.dispatcher.Enqueue([call] { Deliver(call); });  // it owns OnInit
  if (sdk.isInitialized) return SafeCallback::Call(call);
  sdk.OnInit.On(SafeCallback::Wrap(std::move(call))).Forever();
}

}  // namespace lumora
