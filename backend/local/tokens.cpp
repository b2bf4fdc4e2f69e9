/*
 * Issues the players' tokens, finds the caller behind one, and checks the signatures of bodies. A
 * token carries the player's real id, while the hosts work with his name, so issuing turns the
 * name into the id and reading turns it back. Both sides use one key from the journal; erasing it
 * ends every token sealed with it.
 */
#include "backend/local/tokens.h"

#include <openssl/crypto.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include "backend/local/names.h"
#include "backend/rpc/authorization.h"
#include "backend/rpc/signature.h"
#include "base/text.h"

namespace lumora::backend {
namespace {

constexpr const char* tokenKey = "token-key";
constexpr std::chrono::hours tokenLife(24);

std::string ToTokenPart(std::string_view bytes) {
  return Replace(Replace(Replace(ToBase64(bytes), "+", "-"), "/", "_"), "=", "");
}

std::string FromTokenPart(std::string_view part) {
  std::string bytes;
  // Puts back the padding that ToTokenPart cut off. The unsigned negation gives the distance to
  // the next multiple of four: 43 characters get one "=", 44 get none.
  FromBase64(Replace(Replace(part, "-", "+"), "_", "/") + std::string(-part.size() % 4, '='), bytes);
  return bytes;
}

std::string Sealed(const std::string& text, const std::string& key) {
  unsigned char seal[EVP_MAX_MD_SIZE];
  unsigned int size = 0;
  if (!HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const unsigned char*>(text.data()),
            text.size(), seal, &size)) {
    throw std::runtime_error("No digest");
  }
  // The 32 bytes of a SHA-256 seal become 43 characters.
  return text + '.' + ToTokenPart({reinterpret_cast<const char*>(seal), size});
}

}  // namespace

std::string NewKey() {
  unsigned char bytes[32];
  if (RAND_bytes(bytes, sizeof(bytes)) != 1) throw std::runtime_error("No random numbers for a key");
  return ToBase64({reinterpret_cast<const char*>(bytes), sizeof(bytes)});
}

std::string IssueToken(HostState& state, const signet::PrivateIdentity& identity, const shared::AppId& app) {
  // Also makes a new key for the first token after RevokeTokens.
  if (!state.journal.Text(tokenKey)) state.journal.Put(tokenKey, NewKey());
  signet::PublicIdentityStruct payload{.Applications = identity.Applications,
                                       .Audience = signet::IdentityAudience::User,
                                       .RequestedBy = app,
                                       .Meta = identity.Meta,
                                       .Identity = {Names(state).IdOf(identity.Identity.Value)},
                                       .Expiration = state.Now() + tokenLife};
  for (const auto& binding : identity.Aliases) payload.Aliases.push_back(binding.Alias.Id);
  return Sealed(ToTokenPart(R"({"alg":"HS256","typ":"JWT"})") + '.' + ToTokenPart(ToJson(payload)),
                state.journal.Get<std::string>(tokenKey));
}

std::optional<Caller> CallerOf(HostState& state, std::string_view authorization) {
  AuthToken bearer;
  if (!bearer.FromValue(authorization)) return std::nullopt;
  const std::vector<std::string> parts = Split(bearer.Token, '.');
  const auto key = state.journal.Find<std::string>(tokenKey);
  if (parts.size() != 3 || !key) return std::nullopt;
  const std::string genuine = Sealed(parts[0] + '.' + parts[1], *key);
  // The sizes must be equal first, since CRYPTO_memcmp reads that many bytes of both. Unlike a
  // plain comparison, its time doesn't depend on where the texts differ.
  if (genuine.size() != bearer.Token.size() || CRYPTO_memcmp(genuine.data(), bearer.Token.data(), genuine.size())) {
    return std::nullopt;
  }
  // Parsed only now that the seal fits, so this is a payload that IssueToken wrote. That is also
  // why RequestedBy can be read below without a check.
  const auto payload = FromJson<signet::PublicIdentityStruct>(FromTokenPart(parts[1]));
  // A token is already expired at the very moment of its expiration.
  if (payload.Expiration.ToUtc() <= state.Now()) return std::nullopt;
  Caller caller;
  caller.player = state.Current(Names(state).NameOf(payload.Identity.Value));
  caller.app = payload.RequestedBy->App;
  return caller;
}

// Until the next IssueToken makes a key, CallerOf finds none and turns every token down.
void RevokeTokens(HostState& state) { state.journal.Erase(tokenKey); }

bool IsSignatureOf(std::string_view signature, std::string_view body) {
  try {
    const Json given = Json::Parse(FromTokenPart(signature));
    // Signs the body again with the timestamp that the caller gave, so only "sig" is left to
    // compare. A JsonError on the way counts as no match.
    const Json genuine = Json::Parse(FromTokenPart(ComputeSignature(body, given.At("timestamp").Text())));
    return given.At("sig") == genuine.At("sig");
  } catch (const JsonError&) {
    return false;
  }
}

}  // namespace lumora::backend
