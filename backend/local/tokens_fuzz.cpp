// Any text as a signature or an authorization, by itself or spliced into a genuine one: nothing throws, and only the
// genuine token names a caller. Run it at the top of the source tree.
#include <cstdlib>

#include "backend/local/tokens.h"
#include "base/text.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace lumora;
  using namespace backend;
  static HostState state{Catalogue("content/backend"), Journal(""), ContentStore("")};
  static const std::string token = IssueToken(state, {.Identity = {Guid::New()}}, {Guid::New()}),
                           genuine = "Bearer " + token;
  if (!CallerOf(state, genuine)) std::abort();
  if (size < 3) return 0;

  const std::string text(data, data + size);
  const std::string spliced =
      std::string(genuine).replace((data[0] << 8 | data[1]) % (genuine.size() + 1), data[2], text.substr(3));
  for (const std::string& authorization : {text, spliced})
    if (CallerOf(state, authorization) && authorization.find(token) == authorization.npos) std::abort();
  for (const std::string& signature : {text, ToBase64(text)})
    if (IsSignatureOf(signature, "a body that nobody has signed")) std::abort();
  return 0;
}
