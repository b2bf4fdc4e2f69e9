#include "base/thread_pool.h"

#include <atomic>

namespace lumora {

static std::atomic<int> unfinished;  // actions of all pools

ThreadPool::~ThreadPool() {
  {
    const std::lock_guard lock(mutex);
    stopping = true;
  }
  changed.notify_all();
  for (auto& thread : threads) thread.join();
}

void ThreadPool::Run(std::function<void()> action) { Add(std::move(action), false); }
void ThreadPool::RunNext(std::function<void()> action) { Add(std::move(action), true); }

void ThreadPool::Add(std::function<void()> action, bool isNext) {
  ++unfinished;
  {
    const std::lock_guard lock(mutex);
    if (threads.size() < most && !stopping) threads.emplace_back([this] { Work(); });
    actions.insert(isNext ? actions.begin() : actions.end(), std::move(action));
  }
  changed.notify_one();
}

void ThreadPool::Settle() {
  while (const int left = unfinished) unfinished.wait(left);
}

ThreadPool& ThreadPool::Shared() {
  static ThreadPool pool(2);
  return pool;
}

void ThreadPool::Work() {
  std::unique_lock lock(mutex);
  while (true) {
    changed.wait(lock, [this] { return stopping || !actions.empty(); });
    if (actions.empty()) return;
    auto action = std::move(actions.front());
    actions.pop_front();
    lock.unlock();
    action();
    action = nullptr;  // what it holds goes without the lock
    if (--unfinished == 0) unfinished.notify_all();
    lock.lock();
  }
}

}  // namespace lumora
