// Linked into all tests: what they write is not awaited, for it need not outlast the machine. Benchmarks measure it,
// and PACE=real plays with it.
#include "base/test_disk.h"

#include <sys/syscall.h>
#include <unistd.h>

#include <atomic>
#include <cerrno>
#include <cstdlib>
#include <string_view>
#include <utility>

static std::atomic<const std::function<int(int file)>*> listener;
static std::atomic<int> answering;  // on all threads

BeforeSync::BeforeSync(std::function<int(int file)> given) : answer(std::move(given)) { listener = &answer; }
BeforeSync::~BeforeSync() {
  listener = nullptr;
  while (const int left = answering) answering.wait(left);
}

static int Await(long call, int file) {
  ++answering;
  const auto* const answer = listener.load();
  const int error = answer ? (*answer)(file) : 0;
  if (--answering == 0) answering.notify_all();
  errno = error;
  if (errno) return -1;
  const char* const pace = std::getenv("PACE");
  return pace && pace == std::string_view("real") ? static_cast<int>(syscall(call, file)) : 0;
}
int fsync(int file) { return Await(SYS_fsync, file); }
int fdatasync(int file) { return Await(SYS_fdatasync, file); }
