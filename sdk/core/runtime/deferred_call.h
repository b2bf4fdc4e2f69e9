#pragma once
#include <functional>
#include <vector>

#include "base/event.h"
#include "engine/time/routine.h"

namespace lumora {

class SdkRuntime;

// The timer of retries, with backoff: each failure in a row waits the next interval of the schedule, counted in frame
// time; the last interval repeats. For the main thread.
class DeferredCall {
 public:
  enum class CallState { Idle, TimerActive, ForceAction, Canceled };

  explicit DeferredCall(SdkRuntime& sdk, bool forceActionOnGettingInternetConnection = false,
                        std::vector<float> intervals = {});  // seconds; 1, 5, 30 when there are none
  ~DeferredCall() { wait.Stop(); }
  DeferredCall(const DeferredCall&) = delete;

  void Call(std::function<void()> action);  // at the end of the wait under way, or of a new one
  void Reset() { currentIndex = 0; }
  // Both end the wait under way in the next frame.
  void Cancel() { End(CallState::Canceled); }
  void ForceExecute() { End(CallState::ForceAction); }

 private:
  void End(CallState how);
  Routine WaitAndRun(float time);

  SdkRuntime& sdk;
  const std::vector<float> timeIntervals;
  CallState state = CallState::Idle;
  size_t currentIndex = 0;
  std::vector<std::function<void()>> defferedCalls;
  Routines::Handle wait;
  Subscription connection;
};

}  // namespace lumora
