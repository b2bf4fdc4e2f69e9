/*
 * Queues each request with its callback and hands one to the web client per SendOne, oldest first.
 */
#include "tools/sdk_driver/slow_network.h"

#include "backend/rpc/http/http_client.h"
#include "base/log.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora::driver {

SlowNetwork::SlowNetwork(SdkRuntime& sdk)
    : sdk(sdk), web(std::make_shared<backend::HttpClient>(Unowned(sdk.dispatcher))) {}

void SlowNetwork::ProcessRequest(backend::RequestProcessorInput input, Callback callback) {
  held.emplace_back(std::move(input), std::move(callback));
}

void SlowNetwork::SendOne() {
  // Work that is still running may queue further calls, so it ends before the queue is looked at.
  Settle();
  if (held.empty()) return;
  web.ProcessRequest(std::move(held.front().first), std::move(held.front().second));
  held.pop_front();
}

void SlowNetwork::Settle() {
  while (sdk.dispatcher.HasWork() || web.ActiveRequests() > 0 || sdk.activeDownloads > 0) {
    // The deadline makes the loop check its conditions again after a second.
    sdk.dispatcher.WaitForAction(std::chrono::steady_clock::now() + std::chrono::seconds(1));
    log::Guarded([this] { sdk.dispatcher.Drain(); });
  }
}

}  // namespace lumora::driver
