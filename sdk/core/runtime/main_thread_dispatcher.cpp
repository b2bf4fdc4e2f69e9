#include "sdk/core/runtime/main_thread_dispatcher.h"

#include <iterator>
#include <utility>

#include "base/log.h"
#include "base/thread_pool.h"
#include "sdk/core/logging/qv_debug.h"

namespace lumora::Tools {

void MainThreadDispatcher::Enqueue(Action action) {
  if (IsMainThread() && isDraining) return running.push_back(std::move(action));
  Dispatch(std::move(action));
}

void MainThreadDispatcher::Dispatch(Action action) {
  const std::lock_guard lock(mutex);
  // Even once closed: what the action holds must end on the main thread.
  executionQueue.push_back(std::move(action));
  changed.notify_all();
}

void MainThreadDispatcher::RunAndWait(const Action& task, bool hasResult) {
  if (IsMainThread()) return task();
  bool isDone = false;
  Dispatch([&] {
    try {
      task();
    } catch (const std::exception& error) {
      const std::string failed = "MainThreadDispatcher:: An error occured in \"GetFromMainThread\".";
      if (hasResult)
        QVDebug::AppFlow.LogError(failed + ' ' + error.what());
      else
        QVDebug::AppFlow.LogError(failed + "\n\"{0}\"\nStacktrace:\n{1}", {error.what(), log::StackTrace()});
    }
    const std::lock_guard lock(mutex);
    isDone = true;
    changed.notify_all();
  });
  std::unique_lock lock(mutex);
  changed.wait(lock, [&] { return isDone || isClosed; });
}

MainThreadDispatcher::Action MainThreadDispatcher::Counted(Action work) {
  const std::lock_guard lock(mutex);
  ++workers;
  return [this, work = std::move(work)]() mutable {
    std::exchange(work, nullptr)();
    const std::lock_guard lock(mutex);
    --workers;
    changed.notify_all();
  };
}

void MainThreadDispatcher::StartPoolThread(Action work) { ThreadPool::Shared().Run(Counted(std::move(work))); }

void MainThreadDispatcher::StartThread(Action work) {
  Action counted = Counted(std::move(work));
  const std::lock_guard lock(mutex);
  threads.emplace_back(std::move(counted));
}

bool MainThreadDispatcher::HasWork() {
  const std::lock_guard lock(mutex);
  return workers > 0 || !executionQueue.empty() || !running.empty();
}

void MainThreadDispatcher::Drain() {
  {
    const std::lock_guard lock(mutex);
    if (isClosed || isDraining) return;
    std::ranges::move(executionQueue, std::back_inserter(running));
    executionQueue.clear();
  }
  struct Draining {
    bool& flag;
    ~Draining() { flag = false; }
  } draining{isDraining = true};
  while (!running.empty()) {
    const Action action = std::move(running.front());
    running.pop_front();
    action();
  }
}

bool MainThreadDispatcher::WaitForAction(std::chrono::steady_clock::time_point end) {
  std::unique_lock lock(mutex);
  // In slices, for a worker may have ended just before this call.
  const auto next = std::min(end, std::chrono::steady_clock::now() + std::chrono::milliseconds(2));
  if (executionQueue.empty() && running.empty()) changed.wait_until(lock, next);
  return std::chrono::steady_clock::now() < end;
}

void MainThreadDispatcher::Close() {
  std::deque<Action> dropped;  // ends without the lock
  std::unique_lock lock(mutex);
  isClosed = true;
  changed.notify_all();
  changed.wait(lock, [this] { return workers == 0; });
  dropped.swap(executionQueue);
  lock.unlock();
  for (std::thread& thread : std::exchange(threads, {})) thread.join();
  running.clear();
}

}  // namespace lumora::Tools
