/*
 * Sends calls through ClientTransport to three kinds of counterpart: a real service on a local
 * socket, a RawServer that replies with fixed bytes, and a Recorder that only keeps the requests.
 * The fixture ties every transport to the same queue, token source and online flag, so a test can
 * look there for what a call left behind. Answers that come over a socket reach their Outcome
 * while the test waits on the queue. Those of the Recorder are there as soon as Send returns.
 */
#include "backend/rpc/client_transport.h"

#include <gmock/gmock.h>

#include "backend/rpc/raw_server.h"
#include "backend/rpc/server/simple_http_server.h"
#include "backend/rpc/test_calls.h"

namespace lumora::backend {
namespace {

using Auth = ClientTransportContext::AuthMethod;
using testing::HasSubstr;
using testing::StartsWith;

// `jwt` passes true as its second argument: with it, a call without a token fails at once, as the
// last test expects.
const ClientTransportContext jwt(Auth::Jwt, true, false), isSigned(Auth::Signature, false, false),
    noAuth(Auth::NoAuth, false, false);

struct Authenticator : IAuthenticator {
  // Calls back before it returns. An empty token is refused only when the caller wants to fail
  // early; otherwise onSuccess gets the empty token.
  void GetOrActualizeCredentials(bool failAsSoonAsPossible, std::function<void(const AuthMethod&)> onSuccess,
                                 std::function<void(std::exception_ptr)> onFail, const std::string& asked) override {
    // Holds the latest request only, which the first test compares with "CounterService/caller".
    reason = asked;
    if (token.Token.empty() && failAsSoonAsPossible) {
      return onFail(std::make_exception_ptr(UnauthorizedException("Client is unauthenticated.", 401)));
    }
    onSuccess(token);
  }
  // An empty token is how the tests see that the transport gave its token up.
  void InvalidateToken() override { token.Token.clear(); }

  AuthToken token{"me"};
  std::string reason;
};

struct ConnectionChecker : IConnectionChecker {
  void SetOnline(bool value) override { online = value; }
  // Stays empty until the transport reports something, so a comparison with true or false also
  // fails when it was never told.
  std::optional<bool> online;
};

// Keeps requests instead of sending them.
struct Recorder : IRequestProcessor {
  void ProcessRequest(RequestProcessorInput input, Callback callback) override {
    inputs.push_back(std::move(input));
    // Answers within the call, so an Outcome<int32_t> holds 3 without any run of the queue.
    callback({.Text = "3", .Code = 200});
  }
  // Reads the latest request, so at least one must have been recorded. An absent header and an
  // empty one both give "".
  std::string Header(const char* name) const { return std::string(FindHeader(inputs.back().Headers, name)); }
  std::vector<RequestProcessorInput> inputs;
};

struct ClientTransportTest : testing::Test {
  // Without a processor, the call goes out through the real HTTP client. "v2" becomes the path
  // segment before the service name, and 10 is the timeout of calls whose context sets none.
  std::shared_ptr<ClientTransport> To(const std::string& endpoint,
                                      std::shared_ptr<IRequestProcessor> processor = nullptr) {
    if (!processor) processor = std::make_shared<EngineWebRequestProcessor>(client);
    return std::make_shared<ClientTransport>(endpoint, std::make_shared<DummyLogger>(), queue, authenticator, processor,
                                             checker, "v2", 10);
  }

  // Declared before `client`, which is built from it: members are initialised in the order of
  // their declaration.
  const std::shared_ptr<MainThreadQueue> queue = std::make_shared<MainThreadQueue>();
  const std::shared_ptr<HttpClient> client = std::make_shared<HttpClient>(queue);
  const std::shared_ptr<Authenticator> authenticator = std::make_shared<Authenticator>();
  const std::shared_ptr<ConnectionChecker> checker = std::make_shared<ConnectionChecker>();
};

TEST_F(ClientTransportTest, CallsAServiceWithTheToken) {
  // Port 0 lets the system pick a free port, which server.Port() tells once the server has
  // started.
  SimpleHttpServer server("http://127.0.0.1:0/v2/");
  server.AddServiceDispatcher(std::make_shared<CounterService>());
  server.Start();
  const auto transport = To("http://127.0.0.1:" + std::to_string(server.Port()));

  // The flag may change where the work is done, but not the result: 1 + 2 + 39 = 42 both times.
  for (const bool onPoolThread : {false, true}) {
    const ClientTransportContext context(Auth::Jwt, false, onPoolThread);
    Outcome<int32_t> sum;
    transport->Send("CounterService", "add", Boxed({1, 2, 39}), sum, &context);
    ASSERT_TRUE(sum.Wait(*queue));
    EXPECT_EQ(sum.result, 42);
  }
  Outcome<std::vector<std::string>> caller;
  // A call without a context carries the token too.
  transport->Send("CounterService", "caller", {}, caller, nullptr);
  ASSERT_TRUE(caller.Wait(*queue));
  EXPECT_THAT(*caller.result, testing::ElementsAre("Bearer me"));
  EXPECT_EQ(authenticator->reason, "CounterService/caller");
  EXPECT_EQ(checker->online, true);
}

TEST_F(ClientTransportTest, TurnsEveryBadAnswerIntoItsException) {
  const struct {
    std::string answer;
    std::string message;
    std::optional<int> code;
    // Both flags also fix the type of the exception: a lost token goes with UnauthorizedException,
    // being offline with BadConnectionException. The last case announces 9 bytes and sends 1, so
    // it counts as a broken connection and has no code. The answer "{]" arrives whole, so the
    // transport stays online although it cannot be read.
    bool online, keepsToken;
  } cases[] = {
      {"401 \r\nContent-Length: 0\r\n\r\n", "Request failed due to authorization reason.", 401, true, false},
      {"401 \r\nContent-Length: 2\r\n\r\nno", "Request failed due to authorization reason.", 401, true, false},
      {"200 \r\nContent-Length: 0\r\n\r\n", "Request failed. Empty response. Code: 200", 200, true, true},
      {"500 \r\nContent-Length: 3\r\n\r\nwhy", "Request failed. Response code: 500. Message: \"why\"", 500, true, true},
      {"200 \r\nContent-Length: 2\r\n\r\n{]",
       "Unexpected exception occured while unmarshalling response (http",
       {},
       true,
       true},
      {"200 \r\nContent-Length: 9\r\n\r\n4", "Request failed with system error: \"", {}, false, true},
  };
  for (const auto& expected : cases) {
    SCOPED_TRACE(expected.answer);
    // The 401 cases clear the token, and without a new one the next call would fail before it
    // reaches the server.
    authenticator->token.Token = "me";
    const RawServer server("HTTP/1.1 " + expected.answer);
    Outcome<int32_t> sum;
    To(server.Address())->Send("CounterService", "add", Boxed({1}), sum, &jwt);
    ASSERT_TRUE(sum.Wait(*queue));
    // Compares the beginning only, because two of the expected messages stop where variable text
    // follows.
    EXPECT_THAT(MessageOf(sum.error), StartsWith(expected.message));
    EXPECT_EQ(checker->online, expected.online);
    EXPECT_EQ(authenticator->token.Token.empty(), !expected.keepsToken);
    try {
      // An exception_ptr shows its type only when thrown. Anything but a TransportException leaves
      // the test body and fails the test.
      std::rethrow_exception(sum.error);
    } catch (const TransportException& problem) {
      EXPECT_EQ(problem.ResponseCode, expected.code);
      EXPECT_EQ(dynamic_cast<const UnauthorizedException*>(&problem) != nullptr, !expected.keepsToken);
      EXPECT_EQ(dynamic_cast<const BadConnectionException*>(&problem) != nullptr, !expected.online);
    }
  }
}

TEST_F(ClientTransportTest, IsOfflineWhenNobodyListens) {
  const RawServer refusing;
  Outcome<int32_t> sum;
  To(refusing.Address())->Send("CounterService", "add", Boxed({1}), sum, &noAuth);
  ASSERT_TRUE(sum.Wait(*queue));
  EXPECT_TRUE(sum.Error<BadConnectionException>());
  // No answer at all means offline, while the status 500 above still means online.
  EXPECT_EQ(checker->online, false);
}

TEST_F(ClientTransportTest, EachCallGoesOutWithItsOwnAuthorizationOnly) {
  const auto recorder = std::make_shared<Recorder>();
  const auto transport = To("https://host", recorder);
  // Set once on the transport, this header has to go out with all six calls.
  transport->GetHeaders()["X-Game"] = "7";
  // The order matters, since one transport serves all cases: a signed call follows a "Bearer me"
  // call and must not inherit its header, and the call without authorization follows a signed one.
  const struct {
    const ClientTransportContext* context;
    std::string authorization;
    bool hasSignature;
  } cases[] = {{&jwt, "Bearer me", false}, {&isSigned, "", true}, {nullptr, "Bearer me", false},
               {&isSigned, "", true},      {&noAuth, "", false},  {&jwt, "Bearer me", false}};
  for (const auto& expected : cases) {
    Outcome<int32_t> sum;
    // Signed calls need a body that can be signed, here an empty ordered map. With `{}` in its
    // place they fail, as the last test shows.
    wire::Box body{wire::TypeOf<OrderedMap<std::string, int32_t>>(),
                   std::make_shared<OrderedMap<std::string, int32_t>>()};
    transport->Send("S", "m", body, sum, expected.context);
    EXPECT_EQ(sum.result, 3);
    EXPECT_EQ(recorder->Header("Authorization"), expected.authorization);
    EXPECT_EQ(!recorder->Header("X-Sig").empty(), expected.hasSignature);
    EXPECT_EQ(recorder->Header("X-Game"), "7");
  }
}

TEST_F(ClientTransportTest, BuildsTheRequestFromTheCall) {
  const auto recorder = std::make_shared<Recorder>();
  Outcome<int32_t> first, second;
  To("https://host", recorder)->Send("EventService", "sendEvent", Boxed({1}), first, &noAuth);
  // A timeout of 0 is a value of its own and must not fall back to the 10 of the transport.
  const ClientTransportContext atOnce(Auth::NoAuth, false, false, 0);
  To("https://host/base/", recorder)->Send("EventService", "all", {}, second, &atOnce);

  EXPECT_EQ(recorder->inputs[0].Url, "https://host/v2/EventService/sendEvent");
  EXPECT_EQ(recorder->inputs[0].Method, "POST");
  EXPECT_EQ(recorder->inputs[0].Body, "[1]");
  EXPECT_EQ(recorder->inputs[0].Timeout, 10);
  EXPECT_EQ(recorder->inputs[1].Url, "https://host/base/v2/EventService/all");
  EXPECT_EQ(recorder->inputs[1].Method, "GET");
  EXPECT_EQ(recorder->inputs[1].Body, std::nullopt);
  EXPECT_EQ(recorder->inputs[1].Timeout, 0);
}

TEST_F(ClientTransportTest, FailsBeforeSendingWithoutTokenOrWithAnUnsignableBody) {
  const auto recorder = std::make_shared<Recorder>();
  const auto transport = To("https://host", recorder);
  Outcome<int32_t> unsignable, tokenless;
  transport->Send("S", "m", {}, unsignable, &isSigned);
  EXPECT_THAT(MessageOf(unsignable.error), StartsWith("Unexpected exception "));
  authenticator->InvalidateToken();
  // The authenticator refuses here, and the message of its exception arrives unchanged.
  transport->Send("S", "m", {}, tokenless, &jwt);
  EXPECT_EQ(MessageOf(tokenless.error), "Client is unauthenticated.");
  // The failure must be reported once, not a second time by a later step.
  EXPECT_EQ(tokenless.ended, 1);
  EXPECT_TRUE(recorder->inputs.empty());
}

}  // namespace
}  // namespace lumora::backend
