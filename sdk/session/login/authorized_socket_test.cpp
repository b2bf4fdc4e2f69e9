#include "sdk/core/transport/authorized_socket_connection.h"
#include "sdk/session/identity/identity_controller.h"
#include "sdk/session/identity/testing.h"

namespace lumora {
namespace {

using ::testing::ElementsAre;
using ::testing::HasSubstr;

struct AuthorizedSocket : IdentityFixture {
  AuthorizedSocket() {
    phone.Start();
    socket = phone.Use().transports.CreateAuthorizedSocketConnection(server.Endpoint("skirmo"), Identity(), 30, 30);
  }
  IdentityController& Identity() { return phone.Use().Get<IdentityController>(); }
  void Connect() { socket->Connect(outcomes.Done(), outcomes.Failed()); }
  void AwaitOutcomes(size_t count) {
    ASSERT_TRUE(phone.UntilHeard([&] { return outcomes.size() >= count; }));
  }

  std::unique_ptr<AuthorizedSocketConnection> socket;
};

TEST_F(AuthorizedSocket, ItConnectsWithAFreshTokenClosesAndConnectsAgain) {
  phone.Launch();
  server.ExpireTokens();
  Identity().InvalidateToken();
  Connect();
  AwaitOutcomes(1);
  Connect();
  AwaitOutcomes(2);
  socket->Close([&] { Connect(); });
  AwaitOutcomes(3);
  EXPECT_THAT(outcomes, ElementsAre("done", "done", "done"));
  EXPECT_TRUE(socket->Transport->Ready());
}

TEST_F(AuthorizedSocket, ItFailsWithoutAnIdentityWithARefusedTokenAndWithoutAServer) {
  Connect();
  AwaitOutcomes(1);
  EXPECT_EQ(outcomes[0], "Client is unauthenticated.");

  phone.Launch();
  server.ExpireTokens();
  Connect();
  AwaitOutcomes(2);
  socket->Close(outcomes.Done());
  AwaitOutcomes(3);
  server.GoDown();
  Connect();
  AwaitOutcomes(4);
  EXPECT_THAT(outcomes, ElementsAre(::testing::_, ::testing::Ne("done"), "done", ::testing::Ne("done")));
  TakeErrors();
}

TEST_F(AuthorizedSocket, AConnectWhoseHeaderUpdateIsRefusedFailsAtOnce) {
  phone.Launch();
  Connect();
  AwaitOutcomes(1);
  socket->Transport->SendHeaders([] {}, [](std::exception_ptr) {});
  Connect();
  EXPECT_THAT(outcomes, ElementsAre("done", HasSubstr("no header update")));
  EXPECT_THAT(TakeErrors(), ElementsAre(HasSubstr("previous update")));
}

TEST_F(AuthorizedSocket, ATokenThatComesAfterTheEndCallsNothing) {
  phone.Launch();
  Connect();
  AwaitOutcomes(1);
  Identity().InvalidateToken();
  Connect();
  socket.reset();
  phone.Wait();
  EXPECT_THAT(outcomes, ElementsAre("done"));
}

}  // namespace
}  // namespace lumora
