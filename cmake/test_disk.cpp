// Linked into all tests: what they write is not awaited, for it need not outlast the machine. Benchmarks measure it,
// and PACE=real plays with it.
#include <sys/syscall.h>
#include <unistd.h>

#include <cstdlib>
#include <string_view>

int fsync(int file) {
  const char* const pace = std::getenv("PACE");
  return pace && pace == std::string_view("real") ? static_cast<int>(syscall(SYS_fsync, file)) : 0;
}
int fdatasync(int) { return 0; }
