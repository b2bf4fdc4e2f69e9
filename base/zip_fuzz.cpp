// Any bytes as an archive: it is refused, or each of its files is given whole or not at all.
#include <cstdlib>

#include "base/zip.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace lumora;
  constexpr size_t Most = 1 << 20;
  std::string error;
  const auto archive = ZipReader::FromBytes({reinterpret_cast<const char*>(data), size}, error);
  if (archive.operator bool() != error.empty()) std::abort();
  if (!archive) return 0;
  for (const std::string& name : archive->Names())
    if (const auto content = archive->Read(name, Most); content && content->size() > Most) std::abort();
  return 0;
}
