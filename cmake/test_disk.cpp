// Linked into all tests: what they write is not awaited, for it need not outlast the machine. Benchmarks measure it,
// and PACE=real plays with it.
#include "base/test_disk.h"

#include <sys/syscall.h>
#include <unistd.h>

#include <cerrno>
#include <cstdlib>
#include <mutex>
#include <shared_mutex>
#include <string_view>
#include <utility>

static std::function<int(int file)> heard;
static std::shared_mutex hearing;

static void Hear(std::function<int(int file)> answer) {
  const std::lock_guard lock(hearing);
  heard = std::move(answer);
}
BeforeSync::BeforeSync(std::function<int(int file)> answer) { Hear(std::move(answer)); }
BeforeSync::~BeforeSync() { Hear({}); }

static int Await(long call, int file) {
  {
    const std::shared_lock lock(hearing);
    errno = heard ? heard(file) : 0;
  }
  if (errno) return -1;
  const char* const pace = std::getenv("PACE");
  return pace && pace == std::string_view("real") ? static_cast<int>(syscall(call, file)) : 0;
}
int fsync(int file) { return Await(SYS_fsync, file); }
int fdatasync(int file) { return Await(SYS_fdatasync, file); }
