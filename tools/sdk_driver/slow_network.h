#pragma once
#include <deque>

#include "backend/rpc/server/request_processor.h"

namespace lumora {
class SdkRuntime;
}

namespace lumora::driver {

// Holds back the SDK's HTTP calls, so that frames pass while they wait, as they do on a phone.
class SlowNetwork : public backend::IRequestProcessor {
 public:
  explicit SlowNetwork(SdkRuntime& sdk);
  void ProcessRequest(backend::RequestProcessorInput input, Callback callback) override;

  void SendOne();  // the oldest, once the workers have finished
  void Settle();   // like that of the SDK, but for the calls that are held back

 private:
  SdkRuntime& sdk;
  backend::EngineWebRequestProcessor web;
  std::deque<std::pair<backend::RequestProcessorInput, Callback>> held;
};

}  // namespace lumora::driver
