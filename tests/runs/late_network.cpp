#include "tests/runs/late_network.h"

#include <random>

#include "backend/rpc/transport_exception.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

LateNetwork::Way LateNetwork::Draw(const std::string& address) {
  const std::string name = address.substr(address.rfind('/') + 1);
  std::seed_seq source{seed, static_cast<uint32_t>(std::hash<std::string>()(name)), asked[name]++};
  std::mt19937 dice(source);
  const double there = dice() % 20 / 10., back = dice() % 10 == 0 ? 7 : dice() % 20 / 10.;
  return {there, back, dice() % 20 == 0};
}

double LateNetwork::DownloadDelay(const std::string& path) {
  const Way way = Draw(path);
  return way.there + way.back;
}

void LateNetwork::ProcessRequest(backend::RequestProcessorInput input, Callback callback) {
  const auto [there, back, isLost] = Draw(input.Url);
  sdk.routiner.StartGlobalRoutine([=]() -> Routine {
    co_await Seconds(there);
    const auto atOnce = [](const auto& work) { work(); };
    backend::RequestProcessorOutput answer;
    backend::HttpWebRequestProcessor(atOnce, atOnce).ProcessRequest(input, [&](const auto& output) {
      answer = output;
    });
    co_await Seconds(isLost ? input.Timeout - there : back);
    if (isLost) {
      backend::BadConnectionException lost("The answer was lost.");
      lost.WasSent = true;
      answer = {.NetworkError = std::make_exception_ptr(lost)};
    }
    callback(answer);
  });
}

}  // namespace lumora
