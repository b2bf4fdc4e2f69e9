#pragma once
#include <ctime>

namespace lumora {

// For measurements: how long this thread has computed, without the time in which it waited.
inline double SecondsOfThisThread() {
  timespec time;
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

}  // namespace lumora
