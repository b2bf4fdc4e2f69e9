#pragma once
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>

namespace lumora::backend {

// The way of other threads onto the main thread.
class IMainThreadDispatcher {
 public:
  virtual ~IMainThreadDispatcher() = default;
  // Runs the action on the main thread, at the next frame. Callable from any thread.
  virtual void Dispatch(std::function<void()> action) = 0;
  // Runs work off the main thread; who must know when it has ended, counts here.
  virtual void StartPoolThread(std::function<void()> work);
};

// Runs the actions that wait now, one by one and without the lock. What comes meanwhile, also from what an action held,
// waits behind them.
void RunWaiting(std::mutex& mutex, std::deque<std::function<void()>>& actions);

// Keeps actions from any thread until the main thread runs them, once a frame. Unused in this game.
class MainThreadQueue : public IMainThreadDispatcher {
 public:
  void Dispatch(std::function<void()> action) override;

  // Runs what was queued when the call began; what is queued meanwhile waits for the next one. An action that throws
  // leaves the ones behind it queued.
  void Run() { RunWaiting(mutex, actions); }

  // Runs actions as they come until the condition holds; false if it still does not when the time is up. For tests and
  // programs without frames.
  template <class Condition>
  bool RunUntil(Condition done, std::chrono::milliseconds timeout = std::chrono::seconds(10)) {
    const auto end = std::chrono::steady_clock::now() + timeout;
    while (!done()) {
      if (!Wait(end)) return false;
      Run();
    }
    return true;
  }

 private:
  bool Wait(std::chrono::steady_clock::time_point end);  // false: nothing came until then

  std::mutex mutex;
  std::condition_variable queued;
  std::deque<std::function<void()>> actions;
};

}  // namespace lumora::backend
