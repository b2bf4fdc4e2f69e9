// Any text as a token, and as the payload of one: reading it throws, or gives what can be saved and read again.
// json_web_token_fuzz_corpus, given as the second folder, has payloads to begin with.
#include <cstdlib>

#include "backend/api/signet.h"
#include "backend/wire/codec.h"
#include "base/text.h"
#include "sdk/session/identity/json_web_token.h"
#include "sdk/session/identity/legacy_identity.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  using namespace lumora;
  const std::string text(data, data + size);
  const std::string wrapped = "a." + Replace(Replace(Replace(ToBase64(text), "+", "-"), "/", "_"), "=", "") + ".b";
  if (JsonWebToken::Decode(wrapped) != text) std::abort();

  for (const std::string& token : {text, wrapped}) {
    std::optional<backend::signet::PublicIdentityStruct> identity;
    try {
      identity = JsonWebToken::ReadJwt(token);
    } catch (const std::exception&) {
    }
    if (identity) backend::FromJson<backend::signet::PublicIdentityStruct>(backend::ToJson(*identity));
    try {
      JsonWebToken::ReadJwtLegacy(token);
    } catch (const std::exception&) {
    }
  }
  return 0;
}
