/*
 * Collects actions from other threads under a mutex and runs them in order on the thread that asks
 * for them, which can sleep until one arrives.
 */
#include "backend/rpc/main_thread.h"

#include "base/thread_pool.h"

namespace lumora::backend {

void IMainThreadDispatcher::StartPoolThread(std::function<void()> work) { ThreadPool::Shared().Run(std::move(work)); }

void MainThreadQueue::Dispatch(std::function<void()> action) {
  {
    const std::lock_guard lock(mutex);
    actions.push_back(std::move(action));
  }
  queued.notify_one();
}

void RunWaiting(std::mutex& mutex, std::deque<std::function<void()>>& actions) {
  std::unique_lock lock(mutex);
  // The count is taken once, so an action that queues itself again gets one turn per call. The
  // check for empty covers another caller taking actions meanwhile.
  for (size_t left = actions.size(); left > 0 && !actions.empty(); --left) {
    auto action = std::move(actions.front());
    actions.pop_front();
    lock.unlock();
    action();
    action = nullptr;  // what it holds may queue something when it goes
    lock.lock();
  }
}

bool MainThreadQueue::Wait(std::chrono::steady_clock::time_point end) {
  std::unique_lock lock(mutex);
  return queued.wait_until(lock, end, [this] { return !actions.empty(); });
}

}  // namespace lumora::backend
