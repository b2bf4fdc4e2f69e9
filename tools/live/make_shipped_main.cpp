// What the build makes of content/shipped: make_shipped CONTENT MADE
#include <cstdio>

#include "tools/live/live.h"

int main(int count, char** arguments) try {
  if (count != 3) return std::fputs("usage: make_shipped CONTENT MADE\n", stderr), 2;
  lumora::live::Ship({arguments[1], arguments[2]}, lumora::DateTime::UtcNow());
  return 0;
} catch (const std::exception& error) {
  std::fprintf(stderr, "%s\n", error.what());
  return 1;
}
