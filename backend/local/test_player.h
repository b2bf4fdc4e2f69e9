/*
 * Lets tests call a local backend as the game does, through the generated clients and the real
 * transport. A player signs up in his constructor, and the token from that answer goes out with
 * his later calls. Ask makes an asynchronous call look like a plain function: it runs the player's
 * own queue until one of the two callbacks has come. The remaining helpers make throwaway folders,
 * items from the catalogue and short names for the branches of an answer.
 */
#pragma once
#include <gtest/gtest.h>

#include <filesystem>
#include <memory>
#include <string>

#include "backend/api/coffer.h"
#include "backend/api/signet.h"
#include "backend/api/tallyhold.h"
#include "backend/local/catalogue.h"
#include "backend/local/local_backend.h"
#include "backend/rpc/client_transport.h"
#include "backend/rpc/transport_exception.h"
#include "backend/wire/codec.h"

// What the tests of the local backend share.
namespace lumora::backend {

using Fault = LocalBackend::Fault;

// Only makes up a path; whoever uses it creates the folder. The new Guid keeps tests that run at
// the same time apart, and removing a path that was never created is no error.
struct TestFolder {
  ~TestFolder() { std::filesystem::remove_all(path); }
  const std::filesystem::path path = std::filesystem::temp_directory_path() / ("backend-" + Guid::New().Text());
};

// Read once, at the first call. The path is relative, so the tests must run where
// "content/backend" can be found.
inline const Catalogue& Offers() {
  static const Catalogue catalogue("content/backend");
  return catalogue;
}

// Some(5) is five of "Crystal". A name that the catalogue lacks gets a new id, which makes a unit
// of an unknown item.
inline tallyhold::ItemUnit Some(int amount, std::string_view itemName = "Crystal") {
  for (const auto& [id, name] : Offers().itemNames) {
    if (name == itemName) return {amount, {.Id = id}};
  }
  return {amount, {.Id = Guid::New()}};
}

inline signet::Alias TestAlias(const std::string& name) {
  return {signet::AliasData::AliasTestData(), signet::AliasId::AliasTest{{name}}};
}

// One who has signed up, and calls with the generated clients through the game's transport.
class TestPlayer {
 public:
  // Waits for the answer; throws what the transport fails with.
  template <class Client, class... Parameters, class... Arguments>
  auto Ask(std::shared_ptr<IClientTransport> transport, const IClientTransportContext* context,
           void (Client::*method)(Parameters...) const, Arguments... arguments) {
    using Handler = std::tuple_element_t<sizeof...(Arguments), std::tuple<Parameters...>>;
    // Handler is the parameter that follows the given arguments. Signup is called with three, so
    // it is the one at index 3, the success callback, and its argument type becomes the result.
    std::optional<decltype(ResultOf(Handler()))> result;
    std::exception_ptr error;
    (Client(transport).*method)(
        arguments..., [&](auto answer) { result = std::move(answer); }, [&](auto problem) { error = problem; }, {},
        context);
    queue->RunUntil([&] { return result || error; }, std::chrono::seconds(60));
    if (error) std::rethrow_exception(error);
    // If neither callback has come by now, this throws std::bad_optional_access.
    return result.value();
  }

  template <class Client, class... Parameters, class... Arguments>
  auto Ask(const std::string& host, void (Client::*method)(Parameters...) const, Arguments... arguments) {
    using Auth = ClientTransportContext::AuthMethod;
    // Before signup there is no token, so that call is signed instead; later ones carry the token.
    const ClientTransportContext context(token->Token.empty() ? Auth::Signature : Auth::Jwt, true, false);
    const auto processor = std::make_shared<EngineWebRequestProcessor>(http);
    return Ask(std::make_shared<ClientTransport>(address + host + '/', std::make_shared<DummyLogger>(), queue, token,
                                                 processor, token, "v2", 30),
               &context, method, arguments...);
  }

  TestPlayer(std::string address, const std::string& alias) : address(std::move(address)) {
    Become(Ask("signet", &signet::SignupServiceClient::Signup, app, TestAlias(alias), noExtras));
  }

  // Also turns this player into another one: the next Ask uses the new token.
  void Become(const Either<shared::GenericFailure, signet::IdentificationResponse>& answer) {
    id = answer.GetRight().Identity.Identity.Value;
    token->Token = answer.GetRight().Token;
  }
  auto Bind(const std::string& alias) {
    return Ask("signet", &signet::MutationsServiceClient::Bind, app, signet::IdentityId{id}, TestAlias(alias), false,
               noExtras);
  }
  auto Grant(tallyhold::ItemUnit unit, std::optional<tallyhold::BucketID> bucket = {}) {
    return Ask("tallyhold", &tallyhold::InventoryServiceClient::Grant, std::vector{unit}, bucket);
  }
  coffer::CofferId Coffer() const { return {{id}, app}; }

  // Is the token, the authenticator and the connection checker in one. It hands itself over at
  // once and keeps the token even after a 401, so the next call sends the same one again.
  struct Credentials : AuthToken, IAuthenticator, IConnectionChecker {
    void GetOrActualizeCredentials(bool, std::function<void(const AuthMethod&)> onSuccess,
                                   std::function<void(std::exception_ptr)>, const std::string&) override {
      onSuccess(*this);
    }
    void InvalidateToken() override {}
    void SetOnline(bool) override {}
  };

  // Shared by all players of a test program, so they sign up for the same app.
  static inline const shared::AppId app{Guid::New()};
  static inline const std::vector<signet::ExtraId> noExtras;
  std::string address;
  Guid id;
  const std::shared_ptr<Credentials> token = std::make_shared<Credentials>();
  const std::shared_ptr<MainThreadQueue> queue = std::make_shared<MainThreadQueue>();

 private:
  template <class T>
  static T ResultOf(OnSuccess<T>);

  // Declared after queue, which its initializer needs.
  const std::shared_ptr<HttpClient> http = std::make_shared<HttpClient>(queue);
};

// The name of a union's branch, or of the innermost of several.
template <class T>
std::string BranchOf(const T& answer, int depth = 1) {
  // A branch is the key of an object's first member. For {"right":{"ok":1}}, depth 1 gives "right"
  // and depth 2 gives "ok".
  Json json = Json::Parse(ToJson(answer));
  while (--depth > 0) json = Json(json.Members().at(0).value);
  return json.Members().at(0).key;
}

// A server with two players.
struct TwoPlayers : testing::Test {
  // Declared first, so it is there before the players sign up and goes away after them.
  LocalBackend server{{}};
  TestPlayer ann{server.Address(), "ann"}, bob{server.Address(), "bob"};
};

}  // namespace lumora::backend
