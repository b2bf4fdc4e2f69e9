#pragma once
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace lumora {

// A few threads that run what they are given, in order of arrival. They start when there is work. Actions must not
// throw.
class ThreadPool {
 public:
  explicit ThreadPool(size_t threads) : most(threads) {}
  ~ThreadPool();  // waits for everything it was given
  ThreadPool(const ThreadPool&) = delete;
  ThreadPool& operator=(const ThreadPool&) = delete;

  void Run(std::function<void()> action);
  void RunNext(std::function<void()> action);  // before all that waits

  // For who runs faster than these threads: waits until no pool of the process has anything to do.
  static void Settle();

  // The pool for short work of the whole process, such as reading and writing large JSON texts.
  static ThreadPool& Shared();

 private:
  void Add(std::function<void()> action, bool isNext);
  void Work();

  const size_t most;
  std::mutex mutex;
  std::condition_variable changed;
  std::deque<std::function<void()>> actions;
  bool stopping = false;
  std::vector<std::thread> threads;
};

}  // namespace lumora
