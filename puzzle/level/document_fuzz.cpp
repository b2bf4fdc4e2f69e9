#include <cstdlib>
#include <exception>

#include "puzzle/level/document.h"

// Whatever stands in a level document, it is either refused or read, and what was read can be written and read again.
// The folder "documents" beside this file has some to begin with.
extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, size_t size) {
  using namespace lumora;
  Json written;
  try {
    written = puzzle::WriteLevel(*puzzle::ReadLevel(Json::Parse({reinterpret_cast<const char*>(data), size})));
  } catch (const std::exception&) {
    return 0;
  }
  if (puzzle::WriteLevel(*puzzle::ReadLevel(written)).Write() != written.Write()) std::abort();
  return 0;
}
