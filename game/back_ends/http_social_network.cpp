/*
 * Speaks to the social network over HTTP: calls that need the server become requests through Send,
 * and AnswerOf turns each response into the SocialAnswer that the caller gets. The client hands
 * its callbacks to Dispatch, which posts them to the World, so callers hear of answers only when
 * the World runs what was posted. A good login sets the token, which Send adds to later requests,
 * and its raw text goes to the store, from which Initialize reads it back at the next start.
 */
#include "game/back_ends/http_social_network.h"

#include "backend/rpc/http/http_client.h"
#include "base/guid.h"
#include "engine/device/device.h"
#include "engine/objects/world.h"

namespace lumora {
namespace {

constexpr std::chrono::seconds LongestAnswer{30};
// 8 << 20 is 8,388,608 bytes, the limit that Send sets for each body.
constexpr size_t LargestAnswer = 8 << 20;
constexpr const char *AccountKey = "SocialAccountKey", *LoginKey = "SocialLogin";

Json ListOf(const std::vector<std::string>& texts) {
  Json list = Json::List();
  for (const std::string& text : texts) list.Add(text);
  return list;
}

// The first cause found gives the error: a failed transport, then JSON that cannot be read, then
// the message of an "error" member, then a status outside 200 to 299. Except after a failed
// transport, raw keeps the whole body, whatever else is wrong with it.
SocialAnswer AnswerOf(backend::HttpResponse&& response) {
  if (!response.error.empty()) return {"The social network is offline: " + response.error};
  SocialAnswer answer{.raw = std::move(response.body)};
  const bool isJson = backend::FindHeader(response.headers, "Content-Type").starts_with("application/json");
  bool isRefused = response.status / 100 != 2;
  try {
    if (isJson) answer.dictionary = Json::Parse(answer.raw);
    // A list or a bare value is valid JSON but no dictionary, so only raw carries it.
    if (isJson && !answer.dictionary->IsObject()) answer.dictionary.reset();
    const Json* error = answer.dictionary ? answer.dictionary->Find("error") : nullptr;
    isRefused |= error != nullptr;
    if (error) answer.error = error->At("message").Text();
  } catch (const JsonError& problem) {
    answer.error = std::string("The social network's answer makes no sense: ") + problem.what();
  }
  // An error may come with an empty message and must still count as one: {"error":{"message":""}}
  // with status 200 becomes "The social network answered 200".
  if (answer.error.empty() && isRefused)
    answer.error = "The social network answered " + std::to_string(response.status);
  return answer;
}

class HttpSocialNetwork : public SocialNetwork, backend::IMainThreadDispatcher {
 public:
  // The shared_ptr made from an empty one points to this object without owning it, so the client
  // neither deletes it nor keeps it alive.
  HttpSocialNetwork(World& world, std::string address)
      : world(world),
        address(std::move(address)),
        store(Device::Current().store),
        client({std::shared_ptr<void>(), this}) {}

  bool IsInitialized() const override { return isInitialized; }
  void Initialize(const Options&, std::function<void()> done) override {
    isInitialized = true;
    const std::string login = store->GetText(LoginKey);
    // A stored login that ReadLogin cannot use leaves the token unset, as if nobody had logged in.
    if (!login.empty()) token = ReadLogin(login);
    world.Post(std::move(done));
  }

  bool IsLoggedIn() const override { return token.has_value(); }
  std::optional<AccessToken> CurrentAccessToken() const override { return token; }

  void LogInWithReadPermissions(const std::vector<std::string>& permissions, Done done) override {
    // Made once and then kept: LogOut deletes only LoginKey, so a login after it sends the same
    // key again.
    if (store->GetText(AccountKey).empty()) store->SetText(AccountKey, Guid::New().Text() + Guid::New().Text());
    const Json body = Json::Object({{"key", store->GetText(AccountKey)}, {"permissions", ListOf(permissions)}});
    Post("login", body, TakingLogin(std::move(done)));
  }
  void RefreshCurrentAccessToken(Done done) override {
    // The answer is taken only if this is still the token's text. A new login made in the meantime
    // therefore is not overwritten by a late refresh, and without any token done is told of a
    // cancelled call.
    const std::string old = token ? token->text : "";
    Post("refresh", Json::Object(), [this, old, done, take = TakingLogin(done)](const SocialAnswer& answer) {
      // Who has logged out meanwhile stays so.
      token && token->text == old ? take(answer) : done({.isCancelled = true});
    });
  }
  void LogOut() override {
    token.reset();
    store->Delete(LoginKey);
    store->Save();
  }

  void Request(const std::string& path, Method method, Done done) override {
    const bool isWhole = path.find("://") != path.npos;
    if (isWhole && !path.starts_with(address)) {  // it would get the token
      return world.Post([done = std::move(done)] { done({"This address is not the social network's."}); });
    }
    // Both "me" and "/me" become address + "me", as address already ends with a slash.
    const std::string url = isWhole ? path : address + path.substr(path.starts_with('/') ? 1 : 0);
    Send({.url = url, .method = method == Method::Get ? "GET" : "DELETE", .repeatable = method == Method::Get},
         std::move(done));
  }
  void SendAppRequest(const AppRequest& request, Done done) override {
    Post("me/apprequests",
         Json::Object({{"to", ListOf(request.recipients)},
                       {"message", request.message},
                       {"data", request.data},
                       {"title", request.title}}),
         std::move(done));
  }

  void ActivateApp() override {
    if (autoLogsAppEvents) LogAppEvent("fb_mobile_activate_app", {}, Json::Object());
  }
  void LogAppEvent(std::string_view name, std::optional<double> value, const Json& parameters) override {
    Json event = Json::Object({{"name", name}, {"parameters", parameters}});
    // Without a value the event has no such member at all, instead of one that says 0.
    if (value) event["value"] = *value;
    Post("app_events", event, [](const SocialAnswer&) {});
  }

  void Dispatch(std::function<void()> action) override { world.Post(std::move(action)); }

 private:
  void Post(const std::string& path, const Json& body, Done done) {
    Send({.url = address + path,
          .method = "POST",
          .body = body.Write(),
          .headers = {{"Content-Type", "application/json"}}},
         std::move(done));
  }
  void Send(backend::HttpRequest request, Done done) {
    request.timeout = LongestAnswer;
    request.maxBodySize = LargestAnswer;
    if (token) request.headers.emplace_back("Authorization", "Bearer " + token->text);
    // Read on the worker's thread: a large answer would hold up the frame.
    const auto answer = std::make_shared<SocialAnswer>();
    // The second callback runs first, on the worker's thread, and moves the body out of the
    // response into the shared answer. That is why the first one ignores its own argument and
    // passes the shared answer on.
    client.Send(
        std::move(request), [=](const backend::HttpResponse&) { done(*answer); },
        [=](backend::HttpResponse& response) { *answer = AnswerOf(std::move(response)); });
  }

  // Wraps done so that token and store are up to date before the caller hears of the login. An
  // answer with an error, or one that ReadLogin refuses, leaves both as they were; done gets the
  // answer in either case.
  Done TakingLogin(Done done) {
    return [this, done = std::move(done)](const SocialAnswer& answer) {
      if (auto login = answer.error.empty() ? ReadLogin(answer.raw) : std::nullopt) {
        token = std::move(login);
        store->SetText(LoginKey, answer.raw);
        store->Save();
      }
      done(answer);
    };
  }
  // Gives nullopt for text that is not JSON, lacks one of the three members or has an empty token
  // or user id. An empty list of permissions is accepted.
  static std::optional<AccessToken> ReadLogin(const std::string& text) {
    try {
      const Json login = Json::Parse(text);
      AccessToken token{login.At("access_token").Text(), login.At("user_id").Text(), {}};
      for (const Json& permission : login.At("permissions").Items()) token.permissions.push_back(permission.Text());
      return token.text.empty() || token.userId.empty() ? std::nullopt : std::optional(token);
    } catch (const JsonError&) {
      return std::nullopt;
    }
  }

  World& world;
  const std::string address;
  const std::shared_ptr<KeyValueStore> store;
  bool isInitialized = false;
  std::optional<AccessToken> token;
  backend::HttpClient client;  // ends first
};

}  // namespace

std::shared_ptr<SocialNetwork> ConnectSocialNetwork(World& world, const std::string& backend) {
  if (backend.empty()) return std::make_shared<SocialNetwork>();
  // With or without its closing slash, the backend's address gives the same result, ending in
  // "/social/"; Post and Request append their paths to that slash.
  return std::make_shared<HttpSocialNetwork>(world, backend + (backend.ends_with('/') ? "social/" : "/social/"));
}

}  // namespace lumora
