#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "backend/rpc/server/request_processor.h"

namespace lumora {

class SdkRuntime;

// The network in a train. A call takes up to two seconds of the game's time to the server, and its answer as many, now
// and then seven, or it never comes: so they overtake each other. The seed and the call's name draw it.
class LateNetwork : public backend::IRequestProcessor {
 public:
  LateNetwork(SdkRuntime& sdk, uint32_t seed) : sdk(sdk), seed(seed) {}
  void ProcessRequest(backend::RequestProcessorInput input, Callback callback) override;
  bool WaitsForFrames() const override { return true; }

 private:
  SdkRuntime& sdk;
  const uint32_t seed;
  std::map<std::string, uint32_t> calls;  // how many there were of each name
};

}  // namespace lumora
