// Linked into all tests: what they write is not awaited, for it need not outlast the machine. Benchmarks measure it.
#include <unistd.h>

int fsync(int) { return 0; }
int fdatasync(int) { return 0; }
