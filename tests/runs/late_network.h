#pragma once
#include <cstdint>
#include <map>
#include <string>

#include "backend/rpc/server/request_processor.h"

namespace lumora {

class SdkRuntime;

// The network in a train. What is asked for takes up to two seconds of the game's time to the server, and its answer as
// many, now and then seven: so they overtake each other. That to a call may never come. The seed and the name of call
// or file draw it.
class LateNetwork : public backend::IRequestProcessor {
 public:
  LateNetwork(SdkRuntime& sdk, uint32_t seed) : sdk(sdk), seed(seed) {}
  void ProcessRequest(backend::RequestProcessorInput input, Callback callback) override;
  bool WaitsForFrames() const override { return true; }
  double DownloadDelay(const std::string& path);  // there and back

 private:
  struct Way {
    double there, back;  // in seconds
    bool isLost;
  };
  Way Draw(const std::string& address);

  SdkRuntime& sdk;
  const uint32_t seed;
  std::map<std::string, uint32_t> asked;  // how often for each name
};

}  // namespace lumora
