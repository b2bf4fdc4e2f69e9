/*
 * Runs the game against a local server to see how it bears silence and quitting, and asks the
 * server that ChosenBackend starts which paths it serves. The fixture steps the SDK and then the
 * world until the server has recorded a call, so the tests follow events, with 3000 frames as the
 * limit.
 */
#include "game/back_ends/chosen_backend.h"

#include <chrono>

#include "backend/local/local_backend.h"
#include "backend/rpc/http/http_client.h"
#include "engine/objects/scenes.h"
#include "game/testing.h"
#include "sdk/testing.h"
#include "sdk/whole/qv_api.h"

namespace lumora {
namespace {

using namespace std::chrono_literals;
using testing::AnyOf;
using testing::EndsWith;
using testing::StartsWith;

class GameAndServer : public GameTest {
 protected:
  using Clock = std::chrono::steady_clock;

  GameAndServer() { serverAddress = server.Address(); }
  // The game has to end while its server still exists: the members of this class are destroyed
  // before those of the base.
  ~GameAndServer() override { game.reset(); }

  void Step() {
    game->Sdk().Settle(20ms);
    game->world.Step(0.02);
  }
  void StepUntilTheServerHears(std::string_view method) {
    for (int frame = 0; frame < 3000 && server.Calls(method).empty(); ++frame) Step();
    ASSERT_FALSE(server.Calls(method).empty());
  }

  LocalBackend server{{}};
};

TEST_F(GameAndServer, ASilentOneHoldsTheStartForOneTimeOutAndNoErrorIsLogged) {
  server.SetSilent(true);
  Launch();
  HurryTimeOuts(game->Sdk());
  Clock::time_point asked = Clock::now();
  for (int frame = 0; frame < 3000 && game->Sdk().transports.ActiveRequests() == 0; ++frame) {
    // Renewed before each step, so in the end it holds the time just before the step that started
    // the first request.
    asked = Clock::now();
    Step();
  }
  while (!QVApi::IsLogin() && Clock::now() - asked < 60s) Step();
  EXPECT_TRUE(QVApi::IsLogin());
  // Ten seconds at a hundredth are 100 ms; the bound lies one below.
  EXPECT_GE(Clock::now() - asked, 99ms);
  EXPECT_EQ(game->Sdk().Settings().General.HttpRequestTimeout, 10) << "seconds, of which a hundredth has passed";
  StepUntilTheServerHears("signup");  // which may be later than the game gives it up
  for (const auto& call : server.Calls())
    EXPECT_THAT(call.name, AnyOf(EndsWith("promoted.json"), EndsWith("signup"), StartsWith("social/")));
  EXPECT_EQ(server.Calls("signup").size(), 1u);

  // Nothing else waits for it: these frames give the network no time.
  for (int frame = 0; frame < 300; ++frame) game->world.Step(0.02);
  EXPECT_EQ(game->world.Use<Scenes>().ActiveName(), "Region01Scene");
}

TEST_F(GameAndServer, QuittingDoesNotWaitForAnAnswer) {
  for (const std::string method : {"signup", "fetchFiltered", "InventoryService/grant"}) {
    SCOPED_TRACE(method);
    server.FailNext(method, LocalBackend::Fault::NoAnswer(), LocalBackend::Always);
    server.ForgetCalls();
    Launch();
    StepUntilTheServerHears(method);
    ASSERT_GT(game->Sdk().transports.ActiveRequests(), 0);
    const Clock::time_point start = Clock::now();
    EXPECT_TRUE(game->Quit());
    game.reset();
    EXPECT_LT(Clock::now() - start, 5s) << "a call times out after ten";
    // Ends the fault before the next method has its turn on the same server.
    server.Heal();
  }
}

TEST_F(GameAndServer, TheOneInsideTheProgramOffersNoControls) {
  const TestFolder data;
  // One level down in the test's folder, because ChosenBackend puts its data beside this path:
  // here in data.path / "backend".
  Device::Current().persistentData = data.path / "files";
  const ChosenBackend inside("");
  backend::BlockingHttpClient http;
  const auto status = [&](const char* path) { return http.Perform({inside.Address() + path, "POST", "{}"}).status; };
  EXPECT_EQ(status("signet/v2/AppStatusService/time"), 200);
  EXPECT_EQ(status("control/players"), 404);
}

}  // namespace
}  // namespace lumora
