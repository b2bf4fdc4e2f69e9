/*
 * Takes the middle one of a token's three parts, undoes its base64url and reads the JSON as the
 * current or the old struct.
 */
#include "sdk/session/identity/json_web_token.h"

#include <stdexcept>

#include "backend/api/signet.h"
#include "base/text.h"
#include "sdk/core/json/json_serializer.h"
#include "sdk/session/identity/legacy_identity.h"

namespace lumora {

std::string JsonWebToken::Decode(std::string_view token) {
  const std::vector<std::string> parts = Split(token, '.');
  if (parts.size() != 3) throw std::invalid_argument("Token must consist from 3 delimited by dot parts");
  return Base64UrlDecode(parts[1]);
}

std::string JsonWebToken::Base64UrlDecode(std::string_view text) {
  // 6 characters get 2 signs of padding, 7 get 1 and 8 get none.
  const std::string padded = Replace(Replace(text, "-", "+"), "_", "/") + std::string((4 - text.size() % 4) % 4, '=');
  std::string bytes;
  // One character beyond a group of 4 holds 6 bits, too few for a byte.
  if (text.size() % 4 == 1 || !FromBase64(padded, bytes)) throw std::invalid_argument("Illegal base64url string!");
  return bytes;
}

backend::signet::PublicIdentityStruct JsonWebToken::ReadJwt(std::string_view token) {
  return backend::FromJson<backend::signet::PublicIdentityStruct>(Decode(token));
}

TokenIdentity JsonWebToken::ReadJwtLegacy(std::string_view token) {
  return JsonDotNetSerializer.DeserializeText<TokenIdentity>(Decode(token));
}

// Rounded to whole seconds: with `exp` 100, a time of 99.6 counts as 100 and is too late.
bool JsonWebToken::CheckExpiration(int exp, DateTime now) { return std::nearbyint(now.UnixSeconds()) < exp; }

}  // namespace lumora
