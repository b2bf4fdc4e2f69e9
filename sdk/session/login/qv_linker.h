#pragma once
#include <functional>
#include <stdexcept>
#include <string>
#include <vector>

#include "sdk/core/runtime/safe_callback.h"

namespace lumora {

// For the game's own reports of a link that failed; the SDK raises neither.
struct LinkException : std::runtime_error {
  LinkException() : runtime_error("") {}
};
struct IdentytyAlreadyLinkedException : LinkException {};

// Links further accounts to the player. If one belongs to another player already, this player becomes that one, and
// the two profiles are merged. A link that fails is not tried again.
class QVLinker {
 public:
  using Done = std::function<void()>;

  // --- after the login
  static void LinkFB(const std::string& userId, const std::string& token, Done onSuccess, OnFail onFail);
  static void LinkAndroid(const std::string& id, Done onSuccess, OnFail onFail);
  static void LinkIOs(const std::string& id, Done onSuccess, OnFail onFail);
  static void LinkLinux(const std::string& id, Done onSuccess, OnFail onFail);
  static void LinkMac(const std::string& id, Done onSuccess, OnFail onFail);
  static void LinkWebGL(const std::string& id, Done onSuccess, OnFail onFail);
  static void LinkWindows(const std::string& id, Done onSuccess, OnFail onFail);

  // --- what the device knows, also offline
  static bool IdentityExists(const std::string& id);  // as an account of whatever kind
  static std::vector<std::string> GetPrimaryIdentifiers();
  static std::vector<std::string> GetFacebookIdentifiers();
  static std::vector<std::string> GetIosIdentifiers();
  static std::vector<std::string> GetAndroidIdentifiers();
};

}  // namespace lumora
