/*
 * Runs routines at once when the component has been enabled, and until then keeps their makers in
 * a queue that Enabled runs in order of arrival. Both forms of Wait wrap their callback in a
 * routine and hand it to Process.
 */
#include "framework/routines/async_processor.h"

#include <utility>

namespace lumora {

void AsyncProcessor::Enabled() {
  wasEnabled = true;
  // The flag is already set and the member already emptied, so a routine that calls Process from
  // here starts directly and cannot disturb this loop.
  for (auto& make : std::exchange(routinesQueue, {})) Run(std::move(make));
}

void AsyncProcessor::Process(std::function<Routine()> make) {
  if (wasEnabled) {
    Run(std::move(make));
  } else {
    routinesQueue.push_back(std::move(make));
  }
}

void AsyncProcessor::Wait(lumora::Wait wait, Callback callback) {
  // The captures live in the function object and not in the coroutine's frame, so that object has
  // to outlast the routine.
  Process([wait = std::move(wait), callback = std::move(callback)]() -> Routine {
    co_await wait;
    Call(callback);
  });
}

void AsyncProcessor::Wait(std::function<Routine()> make, Callback callback) {
  Process([make = std::move(make), callback = std::move(callback)]() -> Routine {
    co_await make();
    Call(callback);
  });
}

}  // namespace lumora
