#include "sdk/monitoring/testing/offline_request_processor.h"

#include "backend/rpc/transport_exception.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

OfflineRequestProcessor::OfflineRequestProcessor(float delay) : sdk(SdkRuntime::Required()), delay(delay) {}

void OfflineRequestProcessor::ProcessRequest(backend::RequestProcessorInput, Callback callback) {
  const auto fail = [callback = std::move(callback)] {
    callback({.NetworkError = std::make_exception_ptr(backend::BadConnectionException("Offline test mode."))});
  };
  if (delay <= 0.0001f) return fail();
  sdk.routiner.StartGlobalRoutine([fail, delay = delay]() -> Routine {
    co_await Seconds(delay);
    fail();
  });
}

}  // namespace lumora
