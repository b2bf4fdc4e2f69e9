#pragma once
#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <type_traits>

#include "backend/rpc/main_thread.h"

namespace lumora::Tools {

// The SDK's way off the main thread and back. Make it on the main thread; all but Drain may be called from any.
class MainThreadDispatcher : public backend::IMainThreadDispatcher {
 public:
  using Action = std::function<void()>;

  ~MainThreadDispatcher() override { Close(); }

  bool IsMainThread() const { return std::this_thread::get_id() == mainThread; }

  // --- to the main thread
  void Enqueue(Action action);            // from within a drain it runs in that same drain
  void Dispatch(Action action) override;  // always in a later drain
  // A worker waits for the next drain. When the task fails there, that is logged and the answer is an empty value.
  template <class Task, class T = std::invoke_result_t<Task>>
  T GetFromMainThread(Task task) {
    T result{};
    RunAndWait([&] { result = task(); }, true);
    return result;
  }
  void RunInMainThreadAndWaitForCallback(const Action& task) { RunAndWait(task, false); }

  // --- away from it. The work must not throw.
  void StartPoolThread(Action work) override;
  void StartThread(Action work);
  bool HasWork();  // anywhere: queued, or on another thread

  // Runs what is queued. An action that throws leaves those behind it for the next time.
  void Drain();
  bool WaitForAction(std::chrono::steady_clock::time_point end);  // also ends when a worker does; false when time is up
  // Waits for the workers. Nothing that is queued, now or later, runs any more.
  void Close();

 private:
  void RunAndWait(const Action& task, bool hasResult);
  Action Counted(Action work);

  const std::thread::id mainThread = std::this_thread::get_id();
  std::deque<Action> running;  // the main thread's alone
  bool isDraining = false;

  std::mutex mutex;
  std::condition_variable changed;
  std::deque<Action> executionQueue;
  std::deque<std::thread> threads;
  int workers = 0;
  bool isClosed = false;
};

}  // namespace lumora::Tools
