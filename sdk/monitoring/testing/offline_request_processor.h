#pragma once
#include "backend/rpc/server/request_processor.h"

namespace lumora {

class SdkRuntime;

// Fails each call as if the device had no connection, after so many seconds of game time.
class OfflineRequestProcessor : public backend::IRequestProcessor {
 public:
  explicit OfflineRequestProcessor(float delay);  // with 0 calls fail before they return
  void ProcessRequest(backend::RequestProcessorInput input, Callback callback) override;
  bool WaitsForFrames() const override { return true; }

 private:
  SdkRuntime& sdk;
  const float delay;
};

}  // namespace lumora
