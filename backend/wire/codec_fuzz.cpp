// Any text, read as any type of the made-up package that has one of everything: it is refused, or it gives a value that
// writes, reads and writes again to the same text. codec_fuzz_corpus, given as the second folder, has some texts to
// begin with.
#include <cstdlib>
#include <memory>

#include "backend/wire/all_types.h"
#include "backend/wire/codec.h"

namespace lumora::backend::wire {
namespace {

std::string Again(const AnyType& any, std::string_view json) {
  const std::shared_ptr<void> value(any.life->make(), any.life->free);
  Read(json, *any.type, value.get());
  std::string written;
  Write(written, *any.type, value.get());
  return written;
}

void Try(const AnyType& any, std::string_view json) {
  std::string written;
  try {
    written = Again(any, json);
  } catch (const WireError&) {
    return;
  }
  if (Again(any, written) != written) std::abort();
}

}  // namespace
}  // namespace lumora::backend::wire

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace lumora::backend::wire;
  // The first letter chooses the type.
  if (size == 0) return 0;
  size_t wanted = data[0];
  for (const auto& package : allTypes) {
    if (wanted < package.size()) {
      Try(package[wanted], {reinterpret_cast<const char*>(data) + 1, size - 1});
      break;
    }
    wanted -= package.size();
  }
  return 0;
}
