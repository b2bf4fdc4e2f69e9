#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

namespace lumora {

struct SocialAnswer {
  std::string error{};               // empty when all is well
  std::string raw{};                 // as it came: a JSON text, or the file of a picture
  std::optional<Json> dictionary{};  // of the text, when that is an object
  bool isCancelled = false;          // by the player
};

// The player's account at a social network, and the network's count of how the app is used. By itself, this class is
// the network of a machine that has none: nobody ever logs in.
//
// What is asked for calls back once, on the main thread; perhaps at once.
class SocialNetwork {
 public:
  using Done = std::function<void(const SocialAnswer&)>;
  struct Options {
    bool cookie = true, logging = true, status = true, xfbml = false, frictionlessRequests = true;
    std::string authResponse{};
    std::string locale = "en_US";
  };
  struct AccessToken {
    std::string text, userId;
    std::vector<std::string> permissions;
  };
  enum class Method { Get, Delete };
  struct AppRequest {
    std::string message;
    std::vector<std::string> recipients;  // their ids
    int maxRecipients = 0;
    std::string data, title;
  };

  virtual ~SocialNetwork() = default;

  virtual bool IsInitialized() const { return false; }
  virtual void Initialize(const Options&, std::function<void()> done) { done(); }

  // --- the account. A login outlives the program.
  virtual bool IsLoggedIn() const { return false; }
  virtual std::optional<AccessToken> CurrentAccessToken() const { return {}; }
  virtual void LogInWithReadPermissions(const std::vector<std::string>&, Done done) { done(NotHere()); }
  virtual void LogOut() {}
  virtual void RefreshCurrentAccessToken(Done done) { done(NotHere()); }

  // --- what the account may read and write
  // A path such as "me/friends?limit=200", or the whole address of a further page.
  virtual void Request(const std::string& /*path*/, Method, Done done) { done(NotHere()); }
  virtual void SendAppRequest(const AppRequest&, Done done) { done(NotHere()); }

  // --- how the app is used, also without an account
  bool autoLogsAppEvents = false, collectsAdvertiserId = false;
  virtual void ActivateApp() {}
  virtual void LogAppEvent(std::string_view /*name*/, std::optional<double> /*value*/, const Json& /*parameters*/) {}

 private:
  static SocialAnswer NotHere() { return {"There is no social network here."}; }
};

}  // namespace lumora
