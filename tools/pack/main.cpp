// pack OUT ROOT...     see packer.h
#include <cstdio>

#include "tools/pack/packer.h"

int main(int count, char** arguments) {
  // The count includes the program's own name, so 3 means OUT and one ROOT. Wrong usage exits with
  // 2, failed packing with 1.
  if (count < 3) {
    std::fprintf(stderr, "usage: pack OUT ROOT...\n");
    return 2;
  }
  try {
    lumora::PackContent(arguments[1], {arguments + 2, arguments + count});
    return 0;
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
