/*
 * Tells the kinds of authorization apart by how the header's value starts, and takes the value to
 * pieces. ForValue only picks the kind; FromValue must then be called on the new object to fill
 * it.
 */
#include "backend/rpc/authorization.h"

#include "base/text.h"

namespace lumora::backend {
namespace {

constexpr std::string_view bearer = "Bearer ", basic = "Basic ";

}  // namespace

std::shared_ptr<AuthMethod> AuthMethod::ForValue(std::string_view value) {
  if (value.starts_with(bearer)) return std::make_shared<AuthToken>();
  if (value.starts_with(basic)) return std::make_shared<AuthBasic>();
  const std::string lower = ToLower(value);
  if (lower.starts_with("api-key") || lower.starts_with("apikey")) return std::make_shared<AuthApiKey>();
  return std::make_shared<AuthCustom>();
}

bool AuthToken::FromValue(std::string_view value) {
  if (!value.starts_with(bearer)) return false;
  Token = value.substr(bearer.size());
  return true;
}

bool AuthApiKey::FromValue(std::string_view value) {
  const std::string lower = ToLower(value);
  for (const std::string_view start : {"api-key ", "apikey "}) {
    if (!lower.starts_with(start)) continue;
    ApiKey = lower.substr(start.size());
    return true;
  }
  return false;
}

bool AuthBasic::FromValue(std::string_view value) {
  const size_t colon = value.find(':');
  // Both checks come before the first write, so a refused value changes nothing. The first colon
  // divides: "ann:se:cret" gives "ann" and "se:cret". The prefix has no colon, so the subtraction
  // below can't wrap.
  if (!value.starts_with(basic) || colon == value.npos) return false;
  User = value.substr(basic.size(), colon - basic.size());
  Pass = value.substr(colon + 1);
  return true;
}

}  // namespace lumora::backend
