#pragma once
#include <string>
#include <string_view>

#include "base/date_time.h"

namespace lumora::backend::signet {
struct PublicIdentityStruct;
}

namespace lumora {

struct TokenIdentity;

// Reads what a token says; its signature is for the backend to check. Whatever cannot be read throws.
struct JsonWebToken {
  static std::string Decode(std::string_view token);  // the JSON in its middle
  static std::string Base64UrlDecode(std::string_view text);
  static backend::signet::PublicIdentityStruct ReadJwt(std::string_view token);
  static TokenIdentity ReadJwtLegacy(std::string_view token);
  static bool CheckExpiration(int exp, DateTime now);  // true while it is valid; `exp` counts seconds since 1970
};

}  // namespace lumora
