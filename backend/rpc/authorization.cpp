#include "backend/rpc/authorization.h"

#include "base/text.h"

namespace lumora::backend {
namespace {

constexpr std::string_view bearer = "Bearer ", basic = "Basic ";

}  // namespace

std::shared_ptr<AuthMethod> AuthMethod::Parse(std::string_view value) {
  std::shared_ptr<AuthMethod> method;
  const std::string lower = ToLower(value);
  if (value.starts_with(bearer)) {
    method = std::make_shared<AuthToken>();
  } else if (value.starts_with(basic)) {
    method = std::make_shared<AuthBasic>();
  } else if (lower.starts_with("api-key") || lower.starts_with("apikey")) {
    method = std::make_shared<AuthApiKey>();
  } else {
    method = std::make_shared<AuthCustom>();
  }
  method->FromValue(value);
  return method;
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
  if (!value.starts_with(basic) || colon == value.npos) return false;
  User = value.substr(basic.size(), colon - basic.size());
  Pass = value.substr(colon + 1);
  return true;
}

}  // namespace lumora::backend
