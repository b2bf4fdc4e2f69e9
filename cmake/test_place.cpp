// Linked into all tests and benchmarks: whatever the machine has, they and the programs that they start are in one time
// zone, speak English and open no window.
#include <cstdlib>

// Before all that may ask.
[[gnu::constructor(101)]] static void GoThere() {
  setenv("TZ", "UTC", 1);
  setenv("LC_ALL", "C.UTF-8", 1);
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
}
