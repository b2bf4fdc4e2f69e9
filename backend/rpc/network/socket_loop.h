#pragma once
#include <chrono>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <thread>

struct event;
struct event_base;

namespace lumora::backend {

// Takes actions from any thread to the thread of a socket loop, where they run in the order in which they were posted.
// Posted on that thread, an action runs at once, behind those that waited. When the loop has ended, they are dropped.
class SocketMailbox {
 public:
  void Post(std::function<void()> action);

 private:
  friend class SocketLoop;
  void Enter();  // called by the loop's thread
  void Close();
  void RunActions();

  std::mutex mutex;
  int bell = -1;  // wakes the loop; -1 when it has ended
  std::thread::id thread;
  std::deque<std::function<void()>> actions;
};

// Serves sockets and timers on the thread that runs it. It must outlive them.
class SocketLoop {
 public:
  SocketLoop();  // throws when the system has no more to give
  ~SocketLoop();
  SocketLoop(const SocketLoop&) = delete;
  SocketLoop& operator=(const SocketLoop&) = delete;

  void Run();   // until Quit
  void Quit();  // on the loop's thread; sockets that can take what waits for them still get it

  event_base* Base() const { return base; }
  const std::shared_ptr<SocketMailbox> mailbox = std::make_shared<SocketMailbox>();

 private:
  event_base* base = nullptr;
  event* ringing = nullptr;
};

// Runs an action on the thread of a loop when its time has come. The action may destroy the timer.
class SocketTimer {
 public:
  SocketTimer(SocketLoop& loop, std::function<void()> action);
  ~SocketTimer();
  SocketTimer(const SocketTimer&) = delete;
  SocketTimer& operator=(const SocketTimer&) = delete;

  void Start(std::chrono::milliseconds delay);  // anew, if it runs
  void Stop();

 private:
  const std::function<void()> action;
  event* due;
};

}  // namespace lumora::backend
