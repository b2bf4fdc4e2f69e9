#pragma once
#include <memory>
#include <string>
#include <string_view>

namespace lumora::backend {

// How a caller shows who it is: the value of the header "Authorization".
class AuthMethod {
 public:
  virtual ~AuthMethod() = default;
  // Reads a header's value; false, and nothing changes, when it has another form.
  virtual bool FromValue(std::string_view value) = 0;
  virtual std::string ToValue() const = 0;

  // An empty object of the kind that a header's value belongs to.
  static std::shared_ptr<AuthMethod> ForValue(std::string_view value);
};

// "Bearer " and a token, as the players' calls have it.
struct AuthToken : AuthMethod {
  explicit AuthToken(std::string token = {}) : Token(std::move(token)) {}
  bool FromValue(std::string_view value) override;
  std::string ToValue() const override { return "Bearer " + Token; }

  std::string Token;
};

// "Api-Key " and a key. Keys that are read come out in lower case.
struct AuthApiKey : AuthMethod {
  explicit AuthApiKey(std::string key = {}) : ApiKey(std::move(key)) {}
  bool FromValue(std::string_view value) override;
  std::string ToValue() const override { return "Api-Key " + ApiKey; }

  std::string ApiKey;
};

// "Basic " and the two names as plain text.
struct AuthBasic : AuthMethod {
  AuthBasic() = default;
  AuthBasic(std::string user, std::string pass) : User(std::move(user)), Pass(std::move(pass)) {}
  bool FromValue(std::string_view value) override;
  std::string ToValue() const override { return "Basic " + User + ":" + Pass; }

  std::string User, Pass;
};

// Any other value, as it is.
struct AuthCustom : AuthMethod {
  explicit AuthCustom(std::string value = {}) : Value(std::move(value)) {}
  bool FromValue(std::string_view value) override {
    Value = value;
    return true;
  }
  std::string ToValue() const override { return Value; }

  std::string Value;
};

}  // namespace lumora::backend
