#include "backend/rpc/network/socket_loop.h"

#include <event2/event.h>
#include <sys/eventfd.h>
#include <unistd.h>

#include <csignal>
#include <stdexcept>
#include <utility>

#include "backend/rpc/main_thread.h"

namespace lumora::backend {
namespace {

// The library ends the program when it cannot open the three files that it needs.
bool HasFilesForALoop(int anyFile) {
  const int copies[] = {dup(anyFile), dup(anyFile), dup(anyFile)};
  for (const int copy : copies) close(copy);
  return copies[2] >= 0;
}

}  // namespace

void SocketMailbox::Post(std::function<void()> action) {
  {
    const std::lock_guard lock(mutex);
    if (bell < 0) return;
    actions.push_back(std::move(action));
    if (thread != std::this_thread::get_id()) return void(eventfd_write(bell, 1));
  }
  RunActions();
}

void SocketMailbox::Enter() {
  const std::lock_guard lock(mutex);
  thread = std::this_thread::get_id();
}

void SocketMailbox::Close() {
  std::deque<std::function<void()>> dropped;
  const std::lock_guard lock(mutex);
  bell = -1;
  dropped.swap(actions);
}

// An action may post another. What comes meanwhile rings again.
void SocketMailbox::RunActions() { RunWaiting(mutex, actions); }

SocketLoop::SocketLoop() {
  const int bell = eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC);
  if (bell >= 0 && HasFilesForALoop(bell)) base = event_base_new();
  if (!base) {
    close(bell);
    throw std::runtime_error("The socket loop does not start");
  }
  mailbox->bell = bell;
  const auto answer = [](int rung, short, void* box) {
    eventfd_t rings = 0;
    eventfd_read(rung, &rings);
    static_cast<SocketMailbox*>(box)->RunActions();
  };
  ringing = event_new(base, bell, EV_READ | EV_PERSIST, answer, mailbox.get());
  event_add(ringing, nullptr);
}

SocketLoop::~SocketLoop() {
  mailbox->Close();
  const int bell = event_get_fd(ringing);
  event_free(ringing);
  close(bell);
  event_base_loop(base, EVLOOP_NONBLOCK);  // the library closes a socket one turn after it was given up
  event_base_free(base);
}

void SocketLoop::Run() {
  sigset_t signals;  // writing to a peer that has gone must be an error, not the end of the program
  sigemptyset(&signals);
  sigaddset(&signals, SIGPIPE);
  pthread_sigmask(SIG_BLOCK, &signals, nullptr);

  mailbox->Enter();
  event_base_dispatch(base);
  mailbox->Close();
}

void SocketLoop::Quit() {
  const timeval nextTurn{0, 1};
  event_base_loopexit(base, &nextTurn);
}

SocketTimer::SocketTimer(SocketLoop& loop, std::function<void()> action) : action(std::move(action)) {
  const auto run = [](int, short, void* self) {
    const std::function<void()> kept = static_cast<SocketTimer*>(self)->action;
    kept();
  };
  due = event_new(loop.Base(), -1, 0, run, this);
}

SocketTimer::~SocketTimer() { event_free(due); }

void SocketTimer::Start(std::chrono::milliseconds delay) {
  const timeval time{delay.count() / 1000, delay.count() % 1000 * 1000};
  event_add(due, &time);
}

void SocketTimer::Stop() { event_del(due); }

}  // namespace lumora::backend
