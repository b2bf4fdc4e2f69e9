#pragma once
#include <unistd.h>

#include <csignal>

namespace lumora {

// When its terminal closes, the program gets a SIGTERM, unless it was started to outlive that, as by nohup. To block
// SIGHUP and wait for it would not do: a blocked signal comes even if it was to be ignored.
inline void EndWithTheTerminal() {
  if (std::signal(SIGHUP, [](int) { kill(getpid(), SIGTERM); }) == SIG_IGN) std::signal(SIGHUP, SIG_IGN);
}

}  // namespace lumora
