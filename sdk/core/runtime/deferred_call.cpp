#include "sdk/core/runtime/deferred_call.h"

#include <utility>

#include "base/log.h"
#include "engine/objects/world.h"
#include "sdk/core/logging/qv_debug.h"
#include "sdk/core/sdk_runtime.h"

namespace lumora {

DeferredCall::DeferredCall(SdkRuntime& sdk, bool forceActionOnGettingInternetConnection, std::vector<float> intervals)
    : sdk(sdk), timeIntervals(intervals.empty() ? std::vector<float>{1, 5, 30} : std::move(intervals)) {
  if (!forceActionOnGettingInternetConnection) return;
  connection = sdk.connection.ConnectionStateChanged.On([this](bool mayBeBack) {
    if (mayBeBack) ForceExecute();
  });
}

void DeferredCall::Call(std::function<void()> action) {
  defferedCalls.push_back(std::move(action));
  if (state != CallState::Idle) return;
  state = CallState::TimerActive;
  const float time = timeIntervals[currentIndex];
  if (currentIndex + 1 < timeIntervals.size()) ++currentIndex;
  wait = sdk.routiner.StartGlobalRoutine([this, time] { return WaitAndRun(time); });
}

void DeferredCall::End(CallState how) {
  if (state == CallState::TimerActive) state = how;
}

Routine DeferredCall::WaitAndRun(float time) {
  float currentTime = 0;
  do {
    co_await NextFrame();
    currentTime += static_cast<float>(sdk.world.clock.delta);
  } while (time > currentTime && state == CallState::TimerActive);

  const auto calls = std::exchange(defferedCalls, {});
  if (std::exchange(state, CallState::Idle) == CallState::Canceled) co_return;
  for (const auto& call : calls) {
    try {
      call();
    } catch (const std::exception& error) {
      QVDebug::AppFlow.LogError("DeferredCall:: Error in callback. Message: \"{0}\"\nStackTrace:\n{1}",
                                {error.what(), log::StackTrace()});
    }
  }
}

}  // namespace lumora
